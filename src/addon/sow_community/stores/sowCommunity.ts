import { defineStore } from 'pinia'
import { isOn } from '@/utils/record'
import { type CommunityConfig, getCommunityConfig } from '../api'

/** What the site has switched on in its community; read once a run. */
export const useSowCommunityStore = defineStore('sowCommunity', {
  state: () => ({ config: null as CommunityConfig | null, loaded: false }),
  getters: {
    isOpenPost: ({ config }) => !config || isOn(config.is_open_post),
    isOpenRecommend: ({ config }) => !config || isOn(config.is_open_recommend),
    isOpenReward: ({ config }) => isOn(config?.is_open_reward),
  },
  actions: {
    async loadConfig() {
      if (this.loaded) return
      try {
        this.config = (await getCommunityConfig()).data
        this.loaded = true
      } catch {
        // The next page asks again.
      }
    },
  },
})
