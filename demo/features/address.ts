/*
 * Keeps the delivery addresses of all members in one list and lets each member see, add, change
 * and delete their own. Every lookup goes through the filter by member, so an id of someone else
 * counts as not found. Adding and changing share the same form check, and afterwards the default
 * flag is settled among the member's addresses.
 */
import { addressSeed, type Address } from '../data/addresses'
import { areaChain } from '../data/areas'
import { body, fail, member, ok, worldState, type Api, type Call } from '../kit'

const addresses = worldState(() => addressSeed)

export const addressesOf = (call: Call) => {
  const { member_id } = member(call)
  return addresses(call).filter(address => address.member_id === member_id)
}

const find = (call: Call) => {
  const found = addressesOf(call).find(({ id }) => id === Number(call.req.param('id')))
  if (!found) throw fail('地址不存在')
  return found
}

/**
 * Throws at the first field that fails, before anything is stored. Lines are trimmed, so blanks
 * alone count as empty.
 */
async function read(call: Call): Promise<Omit<Address, 'id' | 'member_id'>> {
  const form = await body<Partial<Record<keyof Address, string | number>>>(call)
  const text = (key: keyof Address) => String(form[key] ?? '').trim()
  if (!text('name')) throw fail('请输入收货人姓名')
  if (!/^1[3-9]\d{9}$/.test(text('mobile'))) throw fail('请输入正确的手机号')
  if (!text('address')) throw fail('请填写详细地址')
  // The district leads to its city and province; without one, the city does. If neither is known,
  // the typed address name stands in for the region.
  const { province, city, district } = areaChain(Number(form.district_id) || Number(form.city_id) || 0)
  const region = [province, city, district].map(area => area?.name ?? '').join('') || text('address_name')
  if (!region) throw fail('请选择地区')
  return {
    name: text('name'), mobile: text('mobile'), address: text('address'), address_name: text('address_name') || region,
    province_id: province?.id ?? 0, city_id: city?.id ?? 0, district_id: district?.id ?? 0,
    lat: text('lat'), lng: text('lng'),
    full_address: region + text('address'),
    is_default: Number(form.is_default) ? 1 : 0,
  }
}

/** There is one default address at most, and the first address is it. */
function settleDefault(call: Call, chosen: Address) {
  const others = addressesOf(call).filter(address => address !== chosen)
  if (!others.length) chosen.is_default = 1
  if (chosen.is_default) for (const address of others) address.is_default = 0
}

export default function address(api: Api) {
  // The default comes first, then the newest. Sorting is done on the filtered copy and leaves the
  // stored order alone.
  api.get('member/address', call => ok(addressesOf(call).sort((a, b) => b.is_default - a.is_default || b.id - a.id)))
  api.get('member/address/:id{\\d+}', call => ok(find(call)))

  api.post('member/address', async (call) => {
    const all = addresses(call)
    // The form is awaited before the id is worked out, so two requests at once can't get the same
    // one. The maximum runs over all members, and the 0 makes the first id 1 in an empty list.
    const added = { ...await read(call), id: Math.max(0, ...all.map(({ id }) => id)) + 1, member_id: member(call).member_id }
    all.push(added)
    settleDefault(call, added)
    return ok({ id: added.id }, '添加成功')
  })

  api.put('member/address/:id{\\d+}', async (call) => {
    // Changes the stored object in place; id and member stay, as the form never yields them.
    const kept = Object.assign(find(call), await read(call))
    settleDefault(call, kept)
    return ok({ id: kept.id }, '保存成功')
  })

  api.delete('member/address/:id{\\d+}', (call) => {
    const all = addresses(call)
    // find throws for an unknown id, so indexOf can't give -1, which would remove the last
    // address.
    all.splice(all.indexOf(find(call)), 1)
    return ok(null, '删除成功')
  })
}
