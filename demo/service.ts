import { renderSVG } from 'uqr'
import { worldState, type Call } from './kit'
import { keepUpload } from './pictures'

/** Path of the picture that leads to the customer service. */
const code = worldState(() => ({ path: '' }))
const codeOf = (call: Call) => code(call).path ||= keepUpload(call, new File([renderSVG('https://shop.example/service')], 'service.svg', { type: 'image/svg+xml' }))

/** How members reach the people behind an activity, for its settings. */
export const serviceRecord = (call: Call, activity: string) =>
  ({ customer_phone: '4008206207', customer_qrcode: codeOf(call), customer_guided_words: `工作日 9:00–21:00，${activity}遇到问题请找我们` })
