import type { ComponentPublicInstance } from 'vue'
import { call } from './call'

/** The picture is this many times as fine as it is drawn. */
const DENSITY = 2

/** A picture made of boxes and, above them, lines of text. */
export interface Drawing {
  width: number
  height: number
  boxes: { x: number; y: number; width: number; height: number; color: string }[]
  /** `y` is the middle of the line. */
  texts: { text: string; x: number; y: number; size: number; color: string; bold: boolean }[]
}

/** Draws onto a canvas of the page that is as large as the drawing, and gives the local picture. */
export async function drawPicture(canvasId: string, page: ComponentPublicInstance, { width, height, boxes, texts }: Drawing): Promise<string> {
  const canvas = uni.createCanvasContext(canvasId, page)
  canvas.setFillStyle('#FFFFFF')
  canvas.fillRect(0, 0, width, height)
  for (const { color, x, y, width, height } of boxes) {
    canvas.setFillStyle(color)
    canvas.fillRect(x, y, width, height)
  }
  canvas.setTextBaseline('middle')
  for (const { text, x, y, size, color, bold } of texts) {
    canvas.font = `${bold ? 'bold' : 'normal'} ${size}px sans-serif`
    canvas.setFillStyle(color)
    canvas.fillText(text, x, y)
  }
  await new Promise<void>(resolve => canvas.draw(false, () => resolve()))
  const { tempFilePath } = await call<{ tempFilePath: string }>(settle =>
    uni.canvasToTempFilePath({ canvasId, width, height, destWidth: width * DENSITY, destHeight: height * DENSITY, fileType: 'png', ...settle }, page))
  return tempFilePath
}
