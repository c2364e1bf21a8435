/** An amount with two decimals ("12.50"), rounded half up; the empty text for what is no amount. */
export function formatMoney(value: number | string | null | undefined): string {
  const amount = value === null || value === '' ? NaN : Number(value)
  if (!Number.isFinite(amount)) return ''
  // 1.005 * 100 is 100.49999999999999: fifteen digits give back the number that was written.
  const cents = Math.round(Number((Math.abs(amount) * 100).toPrecision(15)))
  return (amount < 0 && cents ? '-' : '') + (cents / 100).toFixed(2)
}

/** Whether a text is an amount as people write it, with two decimals at most. */
export const isMoney = (text: string) => /^\d+(\.\d{1,2})?$/.test(text)
