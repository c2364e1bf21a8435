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

/** A record as query text without "?": nested records and lists in brackets, members that are not set left out. */
export const stringifyQuery = (record: object): string =>
  Object.entries(record)
    .flatMap(([key, value]) => pairsOf(key, value))
    .join('&')
