import { defineStore } from 'pinia'

/** Which lists of the activity have brought their goods; the landing page shows its background with the first. */
export const useFriendHelpComponentsStore = defineStore('friendHelpComponentsIndex', {
  state: () => ({ friend_helpComponentsLoad: [] as string[] }),
  actions: {
    setFriendHelpComponentsLoad(key: string) {
      this.friend_helpComponentsLoad.push(key)
    },
    removeFriendHelpComponentsLoad() {
      this.friend_helpComponentsLoad = []
    },
  },
})
