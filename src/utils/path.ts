import { encodePart } from './query'

/** Nothing but `path` makes one, so a request can't go to a place that a link spells out. */
class Path {
  private readonly made = true
  constructor(readonly text: string) {}
}
export type ApiPath = Path

/**
 * Where a request goes: path`shop/order/${id}`. Each value stays one piece of the way, whatever it holds; a path that was
 * made before can be part of another.
 */
export const path = (texts: TemplateStringsArray, ...values: (string | number | ApiPath)[]): ApiPath =>
  new Path(String.raw({ raw: texts }, ...values.map(value => (value instanceof Path ? value.text : encodePart(String(value))))))

/** Whether a path means the same to everybody on its way: some read an encoded "/" or ".." as a step to elsewhere. */
export const isPlainPath = ({ text }: ApiPath) => !/\.\.|[?#\\]|%(25)*(2f|5c|2e)|(^|\/)\.(\/|$)/i.test(text)
