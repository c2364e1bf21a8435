export interface PlacedAddress {
  id?: number | string
  name?: string
  mobile?: string
  /** Region and street. */
  full_address?: string
  /** Street and house. */
  address?: string
}

/** The two lines of an address. One that doesn't name its street again stands in a single line. */
export function addressLines({ full_address, address }: PlacedAddress): { region: string; street: string } {
  const [whole, street] = [full_address ?? '', address ?? '']
  const place = street ? whole.lastIndexOf(street) : -1
  return place < 0 ? { region: '', street: whole || street } : { region: whole.slice(0, place), street }
}
