export interface PlacedAddress {
  id?: number | string
  name?: string
  mobile?: string
  /** Region and street. */
  full_address?: string
  /** Street and house. */
  address?: string
}

/** The two lines of an address. Where only one of both parts is known, it is a single line. */
export function addressLines({ full_address, address }: PlacedAddress): { region: string; street: string } {
  const [whole, street] = [full_address ?? '', address ?? '']
  if (!whole || !street) return { region: '', street: whole || street }
  const place = whole.lastIndexOf(street)
  return { region: place < 0 ? whole : whole.slice(0, place), street }
}
