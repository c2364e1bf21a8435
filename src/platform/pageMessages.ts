/**
 * What a phone's page has to show reaches it as a script, JSON within. There a word of somebody's must be neither the
 * sign that the framework replaces in it, nor a line separator, which ends the text in the oldest engines: the page
 * would stay empty. JSON can write both in another way.
 */
export function keepMessagesWhole() {
  const { stringify } = JSON
  const write = (value: unknown, replacer?: Parameters<typeof stringify>[1], space?: string | number) =>
    // `undefined` has no text.
    (stringify(value, replacer, space) as string | undefined)?.replace(/__PAGE_ID__|[\u2028\u2029]/g, sign => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}${sign.slice(1)}`)
  // Where a phone lets nobody change it, it stays.
  Reflect.set(JSON, 'stringify', write)
}
