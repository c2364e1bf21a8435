/*
 * Supplies the breeds for a species and sorts them into the picker's parts. `readBreeds` takes the
 * list stored on the phone if there is one; else `askForBreeds` fetches the server's rows, maps
 * them with `mapBreedDictRow` and stores them. When that brings no rows, the built-in list steps
 * in but isn't stored. `groupBreeds` works on either list and relies on its order, as it treats
 * the last entry as the one for unlisted breeds.
 */
import { getBreeds, type BreedRow } from '../api'
import { singleFlight } from '@/utils/async'
import type { Species } from './records'

export interface BreedOption {
  code: string
  displayName: string
  species: Species
  /** The letter it stands under, "#" for none. */
  initial: string
  /** One of the popular ones. */
  featured: boolean
  /**
   * Built-in breeds have no `dictId`, and of them just the entry for other breeds has a
   * `breedStatus`.
   */
  dictId?: number
  breedStatus?: string
}

/** "BUSINESS_OTHER" is OTHER; all breeds proper are KNOWN. */
export const breedStatusFromDictType = (type: string) => /^BUSINESS_(.+)$/.exec(type)?.[1] ?? 'KNOWN'

/**
 * Any species code but "DOG" counts as a cat, a missing one too. Missing texts become empty and a
 * missing letter "#", so the grouping needs no null checks.
 */
export function mapBreedDictRow(row: BreedRow): BreedOption {
  return {
    code: row.breed_code ?? '',
    displayName: row.name_zh ?? '',
    species: row.species_code === 'DOG' ? 'dog' : 'cat',
    initial: row.pinyin_initial || '#',
    featured: !!row.is_hot,
    dictId: row.dict_id,
    breedStatus: breedStatusFromDictType(row.dict_type ?? ''),
  }
}

/** Code, name, letter, and whether it is popular: what the picker offers while the server's dictionary can't be had. */
const builtIn: Record<Species, [code: string, name: string, initial: string, featured?: true][]> = {
  cat: [
    ['abyssinian', '埃及猫', 'A'],
    ['american_shorthair', '美短猫', 'M', true],
    ['british_shorthair', '英短猫', 'Y', true],
    ['british_golden_shaded', '英短金渐层', 'Y', true],
    ['british_silver_shaded', '英短银渐层', 'Y', true],
    ['burmese', '缅甸猫', 'M', true],
    ['calico', '三花猫', 'S'],
    ['devon_rex', '德文卷毛猫', 'D'],
    ['exotic_shorthair', '加菲猫', 'J'],
    ['maine_coon', '缅因猫', 'M', true],
    ['norwegian_forest', '挪威森林猫', 'N'],
    ['oriental_shorthair', '东方短毛猫', 'D'],
    ['persian', '波斯猫', 'B'],
    ['ragdoll', '布偶猫', 'B', true],
    ['russian_blue', '俄罗斯蓝猫', 'E'],
    ['siamese', '暹罗猫', 'X', true],
    ['tabby', '狸花猫', 'L', true],
  ],
  dog: [
    ['akita', '秋田犬', 'Q'],
    ['alaskan_malamute', '阿拉斯加犬', 'A'],
    ['beagle', '比格犬', 'B'],
    ['bichon_frise', '比熊犬', 'B', true],
    ['border_collie', '边境牧羊犬', 'B', true],
    ['corgi', '柯基犬', 'K', true],
    ['dachshund', '腊肠犬', 'L'],
    ['french_bulldog', '法国斗牛犬', 'F', true],
    ['golden_retriever', '金毛寻回犬', 'J', true],
    ['labrador', '拉布拉多犬', 'L', true],
    ['pomeranian', '博美犬', 'B'],
    ['poodle', '贵宾犬', 'G', true],
    ['samoyed', '萨摩耶', 'S', true],
    ['shiba_inu', '柴犬', 'C'],
    ['siberian_husky', '哈士奇', 'H'],
    ['schnauzer', '雪纳瑞', 'X'],
    ['teddy', '泰迪犬', 'T'],
  ],
}

const builtInOption = (species: Species, code: string, displayName: string, initial: string, featured = false): BreedOption =>
  ({ code, displayName, species, initial, featured })

/**
 * The entry for other breeds has to stay last, where `groupBreeds` looks for it.
 */
export const builtInBreeds = (species: Species): BreedOption[] => [
  ...builtIn[species].map(([code, name, initial, featured]) => builtInOption(species, code, name, initial, featured)),
  { ...builtInOption(species, `${species}_other`, '其他 / 暂不确定', '#'), breedStatus: 'OTHER' },
]

/**
 * The species is added to make the key. Stored lists don't expire here and keep the shape they
 * were saved in, so a change to `BreedOption` needs a new key to take effect on phones that have
 * one.
 */
const CACHE = 'pet_ai_breed_dict_BUSINESS_DICT_V1.0_2026-08-12_'

/** The server's breeds, asked for once a phone; else the built-in ones. */
export const readBreeds = async (species: Species): Promise<BreedOption[]> =>
  readCache(species) ?? singleFlight(`breeds-${species}`, () => askForBreeds(species))

async function askForBreeds(species: Species) {
  const rows = await getBreeds(species).then(({ data }) => data, () => null)
  // A failed request arrives here as null. The built-in breeds are returned without being stored,
  // so a later call asks the server again.
  if (!Array.isArray(rows) || !rows.length) return builtInBreeds(species)
  const breeds = rows.map(mapBreedDictRow)
  try {
    uni.setStorageSync(CACHE + species, breeds)
  } catch {
    // Then the next opening asks again.
  }
  return breeds
}

function readCache(species: Species): BreedOption[] | null {
  try {
    const cached: unknown = uni.getStorageSync(CACHE + species)
    // An empty list counts as none, otherwise the picker would stay empty without asking the
    // server.
    return Array.isArray(cached) && cached.length ? cached : null
  } catch {
    return null
  }
}

/**
 * The first ones in the list's order win: nine built-in cats are featured, so the ninth, `tabby`,
 * shows just under its letter L.
 */
const POPULAR = 8

/** The picker's parts: popular breeds, the letters in their order, and last the entry for a breed that isn't listed. */
export function groupBreeds(breeds: BreedOption[]) {
  const letters = new Map<string, BreedOption[]>()
  for (const breed of breeds) {
    // A popular breed is grouped under its letter as well, so it can show twice in the picker.
    if (breed.initial !== '#') letters.set(breed.initial, [...letters.get(breed.initial) ?? [], breed])
  }
  // `slice` gives an empty array for an empty list, where an index would put undefined among the
  // others.
  const last = breeds.slice(-1)
  // The last entry is left out of the "#" breeds and then added behind them, so that it shows once
  // there and closes the list.
  return {
    popular: breeds.filter(({ featured }) => featured).slice(0, POPULAR),
    groups: [...letters].map(([letter, breeds]) => ({ letter, breeds })).sort((a, b) => a.letter.localeCompare(b.letter, 'en')),
    others: [...breeds.filter(breed => breed.initial === '#' && !last.includes(breed)), ...last],
  }
}
