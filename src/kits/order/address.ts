export interface PlacedAddress {
  id?: number | string
  name?: string
  mobile?: string
  /** Region and street. */
  full_address?: string
  /** Street and house. */
  address?: string
}

interface Taker {
  taker_name?: string
  taker_mobile?: string
  taker_full_address?: string
  taker_address?: string
}

/** Where an order goes, as its record tells it. */
export const orderPlace = ({ taker_name: name, taker_mobile: mobile, taker_full_address: full_address, taker_address: address }: Taker): PlacedAddress =>
  ({ name, mobile, full_address, address })

/** The two lines of an address. Where only one of both parts is known, it is a single line. */
export function addressLines({ full_address, address }: PlacedAddress): { region: string; street: string } {
  const [whole, street] = [full_address ?? '', address ?? '']
  if (!whole || !street) return { region: '', street: whole || street }
  const place = whole.lastIndexOf(street)
  return { region: place < 0 ? whole : whole.slice(0, place), street }
}

/** An address in one line. Not every server puts the street into `full_address`. */
export function addressText(address: PlacedAddress): string {
  const { region, street } = addressLines(address)
  return region + street
}
