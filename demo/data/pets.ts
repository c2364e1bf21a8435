/*
 * Supplies the pets that the demo starts with, a blank pet to build others on, and the list of
 * breeds to choose from. A seeded pet is the blank one with its known fields laid over it. Breeds
 * are kept as compact text and parsed into rows on each call. The two are tied by number: a pet's
 * `breed_id` is the `dict_id` that a row gets from its place in that text.
 */
import { moment, picture } from '../kit'

export interface Pet {
  id: number
  member_id: number
  name: string
  species: string
  breed_code: string
  breed_display_name: string
  /**
   * 212 for the corgi is 201 plus its index 11 among the dogs, and 108 for the orange cat is 101
   * plus 7. A breed inserted earlier in the dictionary shifts these, so the seeds would need new
   * numbers.
   */
  breed_id: number | null
  breed_status: string
  birth_date: string
  birth_date_precision: string
  age_estimate_value: number | null
  age_estimate_unit: string | null
  age_source: string
  age_text: string
  gender: string
  neutered_status: string
  avatar_url: string
  weight_kg: number | null
  /**
   * 1 or 0 rather than a boolean. Of the two seeded pets, the first has 1.
   */
  is_default: number
  create_time: string
  update_time: string
}

/**
 * Fills every field of `Pet`, so whoever spreads it gives just what differs. What isn't known yet
 * is an empty string, null or `UNKNOWN`, though the species starts as `cat`.
 */
export const newPet = (id: number, member_id: number): Pet => ({
  id, member_id, name: '', species: 'cat', breed_code: '', breed_display_name: '', breed_id: null, breed_status: 'KNOWN',
  birth_date: '', birth_date_precision: 'exact', age_estimate_value: null, age_estimate_unit: null, age_source: 'birth_date',
  age_text: '', gender: 'UNKNOWN', neutered_status: 'UNKNOWN', avatar_url: '', weight_kg: null, is_default: 0,
  create_time: moment(), update_time: moment(),
})

/** Member 1 has two, nobody else has any. */
export const petSeed = (): Pet[] => [
  {
    ...newPet(1, 1), name: '豆豆', species: 'dog', breed_code: 'corgi', breed_display_name: '柯基犬', breed_id: 212,
    birth_date: moment(-1100).slice(0, 10), gender: 'MALE', neutered_status: 'YES', avatar_url: picture('pets/dog-corgi.svg'),
    weight_kg: 11.6, is_default: 1,
  },
  {
    ...newPet(2, 1), name: '年糕', species: 'cat', breed_code: 'orange_cat', breed_display_name: '橘猫', breed_id: 108,
    birth_date: moment(-200).slice(0, 10), gender: 'FEMALE', neutered_status: 'NO', avatar_url: picture('pets/cat-orange.svg'),
    weight_kg: 3.2,
  },
]

/** Letter, code, name; "*" marks the popular ones. */
const dictionary = {
  CAT: `
    A abyssinian 阿比西尼亚猫 / B* ragdoll 布偶猫 / B persian 波斯猫 / B leopard_cat 豹猫 / D devon_rex 德文卷毛猫 /
    E russian_blue 俄罗斯蓝猫 / J* exotic_shorthair 加菲猫 / J* orange_cat 橘猫 / J* golden_shaded 金渐层 / L* tabby 狸花猫 /
    M* american_shorthair 美国短毛猫 / M* maine_coon 缅因猫 / N norwegian_forest 挪威森林猫 / N* cow_cat 奶牛猫 / S calico 三花猫 /
    S scottish_fold 苏格兰折耳猫 / W sphynx 无毛猫 / X siamese 暹罗猫 / Y* british_shorthair 英国短毛猫 / Y* silver_shaded 银渐层 /
    Z garden_cat 中华田园猫 / # cat_other 其他 / 暂不确定`,
  DOG: `
    A alaskan_malamute 阿拉斯加犬 / B* border_collie 边境牧羊犬 / B* bichon_frise 比熊犬 / B pomeranian 博美犬 / B beagle 比格犬 /
    C* shiba_inu 柴犬 / D german_shepherd 德国牧羊犬 / F* french_bulldog 法国斗牛犬 / G poodle 贵宾犬 / H siberian_husky 哈士奇 /
    J* golden_retriever 金毛寻回犬 / K* corgi 柯基犬 / L* labrador 拉布拉多犬 / L dachshund 腊肠犬 / Q akita 秋田犬 /
    S* samoyed 萨摩耶 / T* teddy 泰迪犬 / X schnauzer 雪纳瑞 / Y yorkshire 约克夏 / Z garden_dog 中华田园犬 / # dog_other 其他 / 暂不确定`,
}

/**
 * Expects `CAT` or `DOG` in capitals, unlike the lower-case `species` of a pet. Other codes, `cat`
 * among them, find no text and give an empty list.
 */
export const breedRows = (species: string) => {
  // Takes letter, optional star, code and name, and skips the slashes and line breaks between
  // entries. The alternative for "其他 / 暂不确定" must come first, because the general one stops at a
  // space or slash and would keep just 其他.
  const rows = [...(dictionary[species as 'CAT' | 'DOG'] ?? '').matchAll(/([A-Z#])(\*?) (\w+) (其他 \/ 暂不确定|[^\s/]+)/g)]
  // `popular` is "*" or an empty string, hence the test for 1 or 0. The "#" entry isn't a breed:
  // it loses its letter and gets its own `dict_type`. Cats count from 101 and dogs from 201, which
  // keeps the ids apart for up to a hundred cats.
  return rows.map(([, initial, popular, breed_code, name_zh], index) => ({
    breed_code, name_zh, species_code: species, pinyin_initial: initial === '#' ? '' : initial, is_hot: popular ? 1 : 0,
    dict_id: (species === 'DOG' ? 201 : 101) + index, dict_type: initial === '#' ? 'BUSINESS_OTHER' : 'MASTER_BREED',
  }))
}
