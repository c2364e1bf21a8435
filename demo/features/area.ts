/*
 * Answers lookups of areas by parent, by code and by coordinates; the last takes the nearest known
 * place as the address.
 */
import { areaChain, areaNamed, areas } from '../data/areas'
import { nearestPlace } from '../data/places'
import { fail, ok, query, type Api } from '../kit'

export default function area(api: Api) {
  api.get('area/list_by_pid/:pid', call => ok(areas.filter(({ pid }) => pid === Number(call.req.param('pid')))))
  api.get('area/code/:code', call => ok(areaChain(Number(call.req.param('code')))))

  api.get('area/address_by_latlng', (call) => {
    // Expects latitude first. A missing or unreadable half is refused, and so is an exact 0.
    const [lat, lng] = (query(call).latlng ?? '').split(',').map(Number)
    if (!lat || !lng) return fail('经纬度不正确')
    const { province, city, district, community } = nearestPlace({ lat, lng })
    return ok({
      province, city, district, community,
      ...areaNamed(province, city, district),
      full_address: `${province}${city}${district}${community}`,
      formatted_addresses: { recommend: community },
    })
  })
}
