/**
 * Lists the three stores with their place and opening hours, and measures the distance between two
 * points given in degrees.
 */
export interface Store {
  id: number
  name: string
  address: string
  mobile: string
  lat: number
  lng: number
  /** Hours of the day, and the weekdays (0 = Sunday). */
  open: number
  close: number
  days: string
}

export const stores: Store[] = [
  { id: 1, name: '蓝榆舍 未来科技城店', address: '浙江省杭州市余杭区榆荫路66号', mobile: '0571-88206207', lat: 30.2846, lng: 120.0163, open: 9, close: 21, days: '1,2,3,4,5,6,0' },
  { id: 2, name: '蓝榆舍 文三路店', address: '浙江省杭州市西湖区文三路259号', mobile: '0571-88206208', lat: 30.2771, lng: 120.1312, open: 10, close: 20, days: '2,3,4,5,6,0' },
  { id: 3, name: '蓝榆舍 滨江店', address: '浙江省杭州市滨江区江南大道228号', mobile: '0571-88206209', lat: 30.2084, lng: 120.2103, open: 9, close: 21, days: '1,2,3,4,5,6,0' },
]

/** Great-circle distance in kilometres. */
export const kilometres = (a: { lat: number, lng: number }, b: { lat: number, lng: number }) => {
  const rad = Math.PI / 180
  // The haversine term: 0 for equal points, 1 for opposite ones.
  const half = Math.sin((b.lat - a.lat) * rad / 2) ** 2
    + Math.cos(a.lat * rad) * Math.cos(b.lat * rad) * Math.sin((b.lng - a.lng) * rad / 2) ** 2
  // 12742 is the diameter of the earth in kilometres. One degree of latitude gives an arcsine of
  // about 0.00873 and so about 111 km.
  return 12742 * Math.asin(Math.sqrt(half))
}
