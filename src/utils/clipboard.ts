import { failureNumber, failureText } from '@/platform/call'
import { writeClipboard } from '@/platform/clipboard'
import { showToast } from './toast'

const REFUSALS: Record<number, string> = {
  104: '用户未授权隐私权限，设置剪贴板数据失败',
  112: '隐私协议中未声明，设置剪贴板数据失败',
}

export function copyText(text: string, onCopied?: () => void) {
  writeClipboard(text).then(
    () => {
      showToast('复制成功')
      onCopied?.()
    },
    (failure: unknown) => {
      const number = failureNumber(failure)
      if (!number) return
      const reason = REFUSALS[number] ?? failureText(failure)
      console.warn(reason)
      showToast(reason)
    },
  )
}
