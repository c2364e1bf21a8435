import { translate } from '@/locale'
import { app } from './appCallbacks'

/** A short message without an icon; nothing for an empty text. */
export function showToast(text: string | null | undefined) {
  if (text) uni.showToast({ title: text, icon: 'none' })
}

export interface ConfirmOptions {
  title?: string
  content: string
  confirmText?: string
  cancelText?: string
  /** The confirm button in the warning colour, for what can't be taken back. */
  danger?: boolean
}

const DANGER = '#C4382B'

/** The phone's own question; false when it is refused or can't be shown. */
export function askConfirm({ title = translate('kit.question'), content, confirmText, cancelText, danger }: ConfirmOptions): Promise<boolean> {
  return new Promise(resolve => {
    uni.showModal({
      title,
      content,
      ...(confirmText ? { confirmText } : {}),
      ...(cancelText ? { cancelText } : {}),
      confirmColor: danger ? DANGER : accentColor(),
      success: ({ confirm }) => resolve(confirm),
      fail: () => resolve(false),
    })
  })
}

/** Nobody has read a text that is closed sooner: the tap was meant for what had been there before. */
const UNREAD_MS = 300

/** A text to be read at leisure, such as one that had no room in its place. */
export function showText(content: string, { title = '', closed }: { title?: string; closed?: () => void } = {}) {
  const show = (complete?: () => void) => void uni.showModal({ title, content, showCancel: false, confirmColor: accentColor(), complete })
  const since = Date.now()
  show(() => (Date.now() - since < UNREAD_MS ? show(closed) : closed?.()))
}

/** The phone's dialogs read colours as #rrggbb only. */
export const accentColor = () => /^#[\da-f]{6}/i.exec(app.accentColor())?.[0] ?? '#2F6DB5'
