import { reactive } from 'vue'

/** Figures on the items of the bottom bar, by the path of the page they lead to. */
export const tabBadges = reactive<Record<string, number>>({})

export function setTabBadge(path: string, count: number) {
  tabBadges[path] = count
}
