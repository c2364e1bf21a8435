import { inBrowser } from '@/platform/build'
import { useSystemStore } from '@/stores/system'

/** Whether the phone can draw maps: that takes the key of a map service. */
export const hasMapService = () => !inBrowser() && !!useSystemStore().mapConfig.key
