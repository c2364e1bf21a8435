import { onUnmounted, ref, watch } from 'vue'
import { usePageShown } from '@/hooks/usePageShown'
import { canRecord, recordSound, type Recording } from '@/platform/recorder'
import { createBusy } from '@/utils/async'
import { isCancel, isDenied, leaveFor } from '@/utils/mediaPicker'
import { getPermissionStatus, reportPermissionDenied } from '@/utils/permission'
import { showToast } from '@/utils/toast'

export const MOST_SECONDS = 30

/** Records a sound; the microphone is on only while its page shows. It would hear what still plays: `silence` ends that. */
export function useSoundRecorder(recorded: (path: string) => void, silence: () => void) {
  const shown = usePageShown()
  const listening = ref(false)
  const seconds = ref(0)
  const { run } = createBusy()
  let recording: Recording | undefined
  let timer: ReturnType<typeof setInterval> | undefined

  function count() {
    listening.value = true
    seconds.value = 0
    timer = setInterval(() => { seconds.value = Math.min(seconds.value + 1, MOST_SECONDS) }, 1000)
  }

  // Some browsers don't tell that their chooser was closed: nothing waits for it.
  const start = () => (canRecord() ? run(record) : record())

  async function record() {
    if (await leaveFor('microphone') !== 'granted') return
    silence()
    try {
      recording = recordSound(MOST_SECONDS, count)
      recorded(await recording.sound)
    } catch (failure) {
      // The framework keeps the reason to itself.
      if (isDenied(failure) || await getPermissionStatus('microphone') === 'denied') await reportPermissionDenied('microphone')
      else if (!isCancel(failure)) showToast('没有录到声音，请重新尝试')
    } finally {
      recording = undefined
      listening.value = false
      clearInterval(timer)
    }
  }
  const stop = () => recording?.stop()

  watch(shown, (now) => { if (!now && listening.value) stop() })
  onUnmounted(stop)

  return { listening, seconds, start, stop }
}
