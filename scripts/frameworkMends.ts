import type { Plugin } from 'vite'

interface Mend { file: RegExp, was: string, is: string }

/** What the framework's browser half leaves in memory for good when a page is gone. */
const MENDS: Mend[] = [
  // A replaced page is forgotten by a mark on its node; of a page that was covered and shown again a copy got the mark.
  { file: /uni-h5-vue\/dist\/vue\.runtime\.esm\.js$/, was: 'resetShapeFlag(current);', is: 'resetShapeFlag(current); resetShapeFlag(getInnerChild(instance.subTree));' },
  // Of several swipers, each took away the listeners of the last one only.
  { file: /uni-h5\/dist\/uni-h5\.es\.js$/, was: 'let __mouseMoveEventListener;\nlet __mouseUpEventListener;\nfunction useTouchtrack(element, method, useCancel) {', is: 'function useTouchtrack(element, method, useCancel) {\nlet __mouseMoveEventListener, __mouseUpEventListener;' },
]

/** The code of a framework file without these faults; an update that words it in another way has to be looked at. */
export function mend(id: string, code: string): string {
  for (const { file, was, is } of MENDS) {
    if (!file.test(id)) continue
    if (!code.includes(was)) throw new Error(`The framework no longer has what is mended here: ${was}`)
    code = code.replace(was, is)
  }
  return code
}

export const frameworkMends = (): Plugin => ({
  name: 'framework-mends',
  apply: 'build',
  transform: (code, id) => (MENDS[0]!.file.test(id) ? { code: mend(id, code), map: null } : undefined),
})
