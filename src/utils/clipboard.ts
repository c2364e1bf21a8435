import { translate } from '@/locale'
import { failureNumber, failureText } from '@/platform/call'
import { writeClipboard } from '@/platform/clipboard'
import { showToast } from './toast'

const REFUSALS: Record<number, string> = {
  104: '用户未授权隐私权限，设置剪贴板数据失败',
  112: '隐私协议中未声明，设置剪贴板数据失败',
}

/** Safari copies only right after a tap: what has to be asked for first is there before it. */
export function copyText(text: string, onCopied?: () => void, words = '复制成功') {
  writeClipboard(text).then(
    () => {
      showToast(words)
      onCopied?.()
    },
    (failure: unknown) => {
      const number = failureNumber(failure)
      if (!number) return showToast(translate('copyFailed'))
      const reason = REFUSALS[number] ?? failureText(failure)
      console.warn(reason)
      showToast(reason)
    },
  )
}
