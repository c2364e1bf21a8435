import { defineStore } from 'pinia'

/** Which lists of the activity have brought their goods; the landing page shows its background with the first. */
export const usePintuanIndexStore = defineStore('pintuanIndex', {
  state: () => ({ pintuanComponentsLoad: [] as string[] }),
  actions: {
    setPintuanComponentsLoad(key: string) {
      this.pintuanComponentsLoad.push(key)
    },
    removePintuanComponentsLoad() {
      this.pintuanComponentsLoad = []
    },
  },
})
