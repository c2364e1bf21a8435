import type { Call } from './kit'
import { keepUpload } from './pictures'

/** Widths of the five bars or gaps that stand for a digit. */
const digits = ['11221', '21112', '12112', '22111', '11212', '21211', '12211', '11122', '21121', '12121']

/** Two digits at a time, one in the bars and one in the gaps between them. */
function drawing(code: string) {
  const widths = ['1111', ...(code.length % 2 ? `0${code}` : code).match(/../g)!.map(([a, b]) => [...digits[Number(a)]!].map((width, place) => width + digits[Number(b)]![place]).join('')), '211'].join('')
  let left = 10
  const bars = [...widths].map((width, place) => {
    const bar = place % 2 ? '' : `M${left} 8h${width}v48h-${width}z`
    left += Number(width)
    return bar
  })
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${left + 10} 64" preserveAspectRatio="none"><path fill="#fff" d="M0 0h${left + 10}v64H0z"/><path d="${bars.join('')}"/></svg>`
}

/** Path of the barcode of a number. */
export const barcode = (call: Call, code: string) => keepUpload(call, new File([drawing(code)], 'barcode.svg', { type: 'image/svg+xml' }))
