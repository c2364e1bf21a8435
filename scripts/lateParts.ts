import type { Plugin } from 'vite'

/** What nobody sees at first. */
const LATE = /(?:Sheet|Popup|Dialog|Poster|RichText|Layers)\.vue/

/** In the browser a page is drawn without the code of these parts, up to two thirds of it, which follows at once (`latePart.ts`). What such a part is made of comes with it. */
export const lateParts = (): Plugin => ({
  name: 'late-parts',
  apply: 'build',
  transform(code, id) {
    if (process.env.UNI_PLATFORM !== 'h5' || LATE.test(id)) return
    const late = code.replace(new RegExp(`import (\\w+) from (["'][^"']+${LATE.source}["'])`, 'g'), 'const $1 = latePart(() => import($2))')
    if (late !== code) return { code: `import { latePart } from '@/components/latePart'\n${late}`, map: null }
  },
})
