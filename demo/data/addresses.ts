/*
 * Seeds the members' addresses, taking the region's ids from the area tree by name and building
 * the full text from the same names, so that the two agree.
 */
import { areaNamed } from './areas'

export interface Address {
  id: number
  member_id: number
  name: string
  mobile: string
  province_id: number
  city_id: number
  district_id: number
  /**
   * Empty when the address has no point on the map; checkout then refuses local delivery to it.
   */
  lat: string
  lng: string
  /** Street and house. */
  address: string
  /** Region as the map named it. */
  address_name: string
  full_address: string
  is_default: number
}

/**
 * Without a district, as in a city that has none, the name stays empty and `district_id` is 0.
 */
const address = (id: number, member_id: number, name: string, mobile: string, [province, city, district = '']: string[], street: string, point: [string, string] | [] = [], is_default = 0): Address => ({
  id, member_id, name, mobile, is_default,
  ...areaNamed(province!, city!, district),
  lat: point[0] ?? '',
  lng: point[1] ?? '',
  address: street,
  address_name: `${province}${city}${district}`,
  full_address: `${province}${city}${district}${street}`,
})

export const addressSeed: Address[] = [
  address(1, 1, '林小满', '13812346207', ['浙江省', '杭州市', '余杭区'], '榆荫路18号 蓝庭小区3幢502室', ['30.2871', '120.0132'], 1),
  address(2, 1, '林小满（公司）', '13812346207', ['浙江省', '杭州市', '西湖区'], '文三路398号 东信大厦A座1206'),
  address(3, 1, '林建国', '13605711180', ['广东省', '东莞市'], '东城街道花园新村12栋301'),
  address(4, 2, '周一航', '13912348802', ['上海市', '上海市', '徐汇区'], '天平路220弄6号', ['31.2004', '121.4391'], 1),
]
