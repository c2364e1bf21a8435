/** Money, points, pieces or an id, as the server sends them. */
export type Amount = number | string

/** An amount in fen, rounded half up, for sums that have to be exact: 19.9 * 3 is 59.699999999999996. Undefined for what is no amount. */
export function fenOf(value: Amount | null | undefined): number | undefined {
  const amount = value === null || value === '' ? NaN : Number(value)
  if (!Number.isFinite(amount)) return undefined
  // 1.005 * 100 is 100.49999999999999: fifteen digits give back the number that was written.
  return Math.sign(amount) * Math.round(Number((Math.abs(amount) * 100).toPrecision(15)))
}

/** An amount with two decimals ("12.50"); the empty text for what is no amount. */
export function formatMoney(value: Amount | null | undefined): string {
  const fen = fenOf(value)
  return fen === undefined ? '' : (fen / 100).toFixed(2)
}

/** Whether a text is an amount as people write it, with two decimals at most. */
export const isMoney = (text: string) => /^\d+(\.\d{1,2})?$/.test(text)
