/** Half an emoji, as a text field with a length limit leaves it, would make the encoder throw. */
export const encodePart = (text: string) =>
  encodeURIComponent(text.replace(/[\ud800-\udfff]/gu, '\ufffd')).replace(
    /[!'()*]/g,
    sign => '%' + sign.charCodeAt(0).toString(16).toUpperCase(),
  )

function pairsOf(name: string, value: unknown): string[] {
  if (value === undefined) return []
  if (value === null) return [`${encodePart(name)}=`]
  if (typeof value !== 'object') return [`${encodePart(name)}=${encodePart(String(value))}`]
  return Object.entries(value).flatMap(([key, member]) => pairsOf(`${name}[${key}]`, member))
}

/** Servers take addresses of 8 kB, mostly. */
const LONG = 4000

/**
 * A record as query text without "?": nested records and lists in brackets, members that are not set left out.
 * Servers read a bracket as it stands, too: a long text has room for it in one sign instead of three.
 */
export function stringifyQuery(record: object): string {
  const text = Object.entries(record).flatMap(([key, value]) => pairsOf(key, value)).join('&')
  return text.length < LONG ? text : text.replace(/%5B/g, '[').replace(/%5D/g, ']')
}
