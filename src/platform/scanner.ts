import { whileAway } from './away'
import { inBrowser, onHarmony } from './build'
import { call } from './call'

/** HarmonyOS's scanner is the system's own: it needs no leave for the camera. */
export const scansWithoutLeave = onHarmony

/** The text of a code that the member holds the camera on. Closing the scanner fails with "cancel". */
export const scanCode = (): Promise<string> =>
  inBrowser() ? typeCode() : whileAway(async () => {
    const report = await call<{ result?: string; errMsg?: string }>(settle => uni.scanCode({ onlyFromCamera: true, ...settle }))
    if (report.errMsg !== 'scanCode:ok') throw report
    return report.result ?? ''
  })

/** At the demo shop the code's text is typed. */
const typeCode = () =>
  new Promise<string>((resolve, reject) => uni.showModal({
    title: '扫一扫',
    editable: true,
    placeholderText: '请输入二维码的内容',
    success: ({ confirm, content }) => (confirm ? resolve(content ?? '') : reject({ errMsg: 'scanCode:fail cancel' })),
    fail: reject,
  }))
