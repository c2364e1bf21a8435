import { defineStore } from 'pinia'
import { type CommunityConfig, getCommunityConfig } from '../api'

const isOn = (config: CommunityConfig | null, name: keyof CommunityConfig, unknown: boolean) => (config ? Number(config[name]) === 1 : unknown)

/** What the site has switched on in its community; read once a run. */
export const useSowCommunityStore = defineStore('sowCommunity', {
  state: () => ({ config: null as CommunityConfig | null, loaded: false }),
  getters: {
    isOpenPost: ({ config }) => isOn(config, 'is_open_post', true),
    isOpenRecommend: ({ config }) => isOn(config, 'is_open_recommend', true),
    isOpenReward: ({ config }) => isOn(config, 'is_open_reward', false),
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
