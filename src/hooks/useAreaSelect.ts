import { reactive, ref, watch } from 'vue'
import { getAreaByCode, getAreaListByPid, type Area } from '@/api/site'
import { translate } from '@/locale'
import { createTicket } from '@/utils/async'
import { showToast } from '@/utils/toast'

export const areaLevels = ['province', 'city', 'district'] as const
export type AreaLevel = (typeof areaLevels)[number]
/** The district is null where a city has none, and what lies below the depth of the choice. */
export type AreaSelection = Record<AreaLevel, Area | null>

export interface AreaChoice {
  /** The level that a choice has to reach. Left out, it goes as deep as there are areas. */
  depth?: AreaLevel
  /** Each opening begins without a choice. */
  anew?: boolean
}

/**
 * The choice of a province, a city in it and a district of that. `areaId` names the area to begin with;
 * `complete` gets every finished choice, and whether the member made it.
 */
export function useAreaSelect(areaId: () => number, complete: (selection: AreaSelection, byMember: boolean) => void, choice: AreaChoice = {}) {
  const lists = reactive<Record<AreaLevel, Area[]>>({ province: [], city: [], district: [] })
  const selection = reactive<AreaSelection>({ province: null, city: null, district: null })
  const level = ref<AreaLevel>('province')
  const shown = ref(false)
  const provincesFailed = ref(false)
  /** The row that was tapped and whose areas are on their way. */
  const pending = ref<Area | null>(null)
  const steps = createTicket()

  const areasOf = async (area: Area | null) => (area ? (await getAreaListByPid(area.id)).data : [])
  const kept = (chosen: Area | null, list: Area[]) => (chosen && list.find(({ id }) => id === chosen.id)) ?? null
  const chosenId = () => (selection.district ?? selection.city)?.id

  let reported = false
  function report(byMember: boolean) {
    reported = true
    complete({ ...selection }, byMember)
  }

  async function loadProvinces() {
    provincesFailed.value = false
    try {
      lists.province = (await getAreaListByPid(0)).data
    } catch {
      provincesFailed.value = true
    }
  }

  /** Begins with the province, city and district of an area, and reports them unless the page knows a choice already. */
  async function preselect(id: number) {
    const mine = steps.take()
    // Meanwhile the page may get another area, from the map.
    const isLatest = () => mine() && areaId() === id
    const silent = reported
    try {
      const { data } = await getAreaByCode(id)
      if (!isLatest() || !data) return
      const { province = null, city = null, district = null } = data
      Object.assign(selection, { province, city, district })
      if (district && !silent) report(false)

      const [cities, districts] = await Promise.all([areasOf(province), areasOf(city)])
      if (!isLatest()) return
      Object.assign(lists, { city: cities, district: districts })
      selection.city = kept(city, cities)
      selection.district = kept(district, districts)
      level.value = lastLevel()
      if (selection.city && !districts.length && !silent) report(false)
    } catch {
      // The request client has told the member, who can still choose by hand.
    }
  }

  const lastLevel = () => [...areaLevels].reverse().find(name => lists[name].length) ?? 'province'

  /** A tap on a row of the level that is shown. */
  async function pick(area: Area) {
    const isLatest = steps.take()
    if (level.value === 'district' || level.value === choice.depth) {
      selection[level.value] = area
      return finish()
    }
    const isProvince = level.value === 'province'
    pending.value = area
    const areas = await areasOf(area).catch(() => undefined)
    if (!isLatest()) return
    pending.value = null
    if (!areas) return
    if (!areas.length && (isProvince || choice.depth)) return showToast(translate('area.none', { name: area.name }))

    if (isProvince) {
      selection.province = area
      lists.city = areas
      selection.city = kept(selection.city, areas)
      level.value = 'city'
      if (selection.city) return
      selection.district = null
      lists.district = []
      return
    }
    selection.city = area
    lists.district = areas
    selection.district = kept(selection.district, areas)
    if (areas.length) level.value = 'district'
    else finish()
  }

  function finish() {
    pending.value = null
    shown.value = false
    report(true)
  }

  function open() {
    shown.value = true
    if (choice.anew) clear()
    if (!lists.province.length) void loadProvinces()
    const id = areaId()
    if (id && id !== chosenId()) void preselect(id)
    else if (id) level.value = lastLevel()
  }

  function clear() {
    steps.take()
    pending.value = null
    Object.assign(selection, { province: null, city: null, district: null })
    Object.assign(lists, { city: [], district: [] })
    level.value = 'province'
  }

  void loadProvinces()
  watch(areaId, (id, former) => { if (id && !former && id !== chosenId()) void preselect(id) }, { immediate: true })

  return { lists, selection, level, shown, provincesFailed, pending, loadProvinces, pick, open }
}
