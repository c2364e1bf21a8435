import type { Plugin } from 'vite'

/** What nobody sees at first. */
const SHEETS = ['Sheet', 'Popup', 'Dialog', 'Poster']
/** An order that was placed must get on to its payment, also when the line goes with it. */
const WHOLE = /CheckoutPage\.vue/
const LAYERS = ['EffectLayers']
/** Here texts with markup are rare, or stand below the first screen. */
const RARE_TEXTS = /(MemberText|PurchaseService)\.vue/

const imports = (names: string[]) => new RegExp(`import (\\w+) from (["'][^"']+(?:${names.join('|')})\\.vue["'])`, 'g')

/** In the browser a page is drawn without the code of these parts, up to two thirds of it, which follows (`latePart.ts`). What such a part is made of comes with it. */
export const lateParts = (): Plugin => ({
  name: 'late-parts',
  apply: 'build',
  transform(code, id) {
    if (process.env.UNI_PLATFORM !== 'h5' || WHOLE.test(id) || SHEETS.some(name => id.includes(`${name}.vue`))) return
    const late = code
      .replace(imports(SHEETS), 'const $1 = lateSheet(() => import($2))')
      .replace(imports(RARE_TEXTS.test(id) ? [...LAYERS, 'RichText'] : LAYERS), 'const $1 = latePart(() => import($2))')
    if (late !== code) return { code: `import { latePart, lateSheet } from '@/components/latePart'\n${late}`, map: null }
  },
})
