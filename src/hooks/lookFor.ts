/** Servers cut long fractions, such as those of a point on the map. */
const FINE = 1e-4

const holds = (stored: unknown, sent: unknown) =>
  typeof sent === 'number' ? Math.abs(Number(stored ?? 0) - sent) < FINE : String(stored ?? '') === String(sent)

/** Whether a record of the server has all that was sent. Its numbers may be texts, and what was left empty it may have filled. */
export const holdsAll = (record: object, sent: object): boolean =>
  Object.entries(sent).every(([field, value]) => !value || holds((record as Record<string, unknown>)[field], value))

/**
 * An `isDone` for something new that is known by what it holds; `find` gives false when the server hasn't got it. What the
 * member has changed since the last attempt may be there as it was then: it is looked for, too.
 */
export function lookFor<Given, Found>(find: (given: Given) => Promise<Found | false | undefined>) {
  /** A page that is opened again doesn't know it. */
  let sent: Given | undefined
  return async (given: Given): Promise<Found | false | undefined> => {
    const last = sent
    sent = given
    const found = await find(given)
    if (found !== false) return found
    return last && (await find(last)) === false ? false : undefined
  }
}
