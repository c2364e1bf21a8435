/*
 * Gives coordinates an address by picking the closest entry of a fixed list, measured with the
 * distance function of the stores. The entry for 东莞市 has an empty district, so callers must cope
 * with that.
 */
import { kilometres } from './stores'

/** Points that the shop knows by name; any other point counts as the nearest of them. */
export const places = [
  { lat: 30.2846, lng: 120.0163, province: '浙江省', city: '杭州市', district: '余杭区', community: '蓝庭小区' },
  { lat: 30.2592, lng: 120.1303, province: '浙江省', city: '杭州市', district: '西湖区', community: '文三新村' },
  { lat: 30.2084, lng: 120.2103, province: '浙江省', city: '杭州市', district: '滨江区', community: '江南苑' },
  { lat: 30.2467, lng: 120.1689, province: '浙江省', city: '杭州市', district: '上城区', community: '清波社区' },
  { lat: 29.8683, lng: 121.544, province: '浙江省', city: '宁波市', district: '海曙区', community: '月湖社区' },
  { lat: 31.2304, lng: 121.4737, province: '上海市', city: '上海市', district: '黄浦区', community: '人民广场社区' },
  { lat: 39.9042, lng: 116.4074, province: '北京市', city: '北京市', district: '东城区', community: '东华门社区' },
  { lat: 23.1291, lng: 113.2644, province: '广东省', city: '广州市', district: '越秀区', community: '六榕社区' },
  { lat: 23.0207, lng: 113.7518, province: '广东省', city: '东莞市', district: '', community: '东城中心社区' },
  { lat: 30.5728, lng: 104.0668, province: '四川省', city: '成都市', district: '武侯区', community: '桐梓林社区' },
]

/**
 * There is no limit on the distance: a point on another continent still gets an entry. The first
 * place starts as the best, so the list must not be empty, and on a tie the earlier entry stays.
 */
export const nearestPlace = (point: { lat: number, lng: number }) =>
  places.reduce((best, place) => kilometres(point, place) < kilometres(point, best) ? place : best)
