/**
 * A record or list that came as JSON text or as itself. Anything else gives the fallback, and so does a record where
 * the fallback is a list, or the reverse (the server writes an empty record as "[]").
 */
export function readJson<T>(text: unknown, fallback: T): T {
  const value = typeof text === 'string' ? parse(text) : text
  if (typeof value !== 'object' || value === null) return fallback
  const fits = typeof fallback !== 'object' || fallback === null || Array.isArray(value) === Array.isArray(fallback)
  return fits ? (value as T) : fallback
}

function parse(text: string): unknown {
  if (!text) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** A record that holds something. */
export const filledRecord = <T extends object>(value: T | null | undefined): T | undefined =>
  value && Object.keys(value).length ? value : undefined
