import { useSystemStore } from '@/stores/system'
import { usePageRecord } from './usePageRecord'

/** What a module of the site is set to, for a page outside of it. Without the module nothing is asked; it may come after the page. */
export function useModuleConfig<Config extends object>(module: string, read: () => Promise<Config | null>) {
  const system = useSystemStore()
  const isThere = () => system.siteAddons.includes(module)
  return usePageRecord(async () => isThere() ? read() : null, { filter: isThere })
}
