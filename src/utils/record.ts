/** Whether a switch is on: a shop's settings name it by a number or by its text. */
export const isOn = (mark: unknown) => !!Number(mark)

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
