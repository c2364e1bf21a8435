import { defineStore } from 'pinia'
import { keepPlace } from './place'
import { keepScanRules } from './scan'
import { keepScreen } from './screen'
import { keepSharing } from './share'
import { keepSite } from './start'
import { keepVersion } from './version'

/** What the whole app knows about the site and the phone, for one run. */
export const useSystemStore = defineStore('system', () => {
  const place = keepPlace()
  return { ...keepSite(place), ...place, ...keepScreen(), ...keepSharing(), ...keepScanRules(), ...keepVersion() }
})
