/** ".../components/diy/goods-list/index.vue" is the widget "GoodsList". */
export const nameOfWidget = (path: string) =>
  path.split('/').slice(-2)[0]!.replace(/(^|-)(\w)/g, (_, _dash, letter: string) => letter.toUpperCase())
