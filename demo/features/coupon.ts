/*
 * Serves the coupon centre and a member's own coupons. The centre lists the coupons on offer, and
 * taking one hands it to takeCoupon; the member's routes then read the held coupons, sorted by the
 * status that statusOf works out for each.
 */
import { renderSVG } from 'uqr'
import { couponRecord, couponTypes, findCoupon, heldCoupons, heldRecord, statusOf, takeCoupon } from '../coupons'
import { coupons } from '../data/coupons'
import { body, fail, guestOrMember, member, ok, query, rows, type Api, type Call } from '../kit'
import { keepUpload } from '../pictures'

/**
 * The numbers are compared with the results of statusOf, so the two have to agree.
 */
const STATUSES = [[1, '待使用'], [2, '已使用'], [3, '已过期'], [4, '已失效']] as const

const mine = (call: Call) => heldCoupons(call).filter(row => row.member_id === member(call).member_id)

export default function coupon(api: Api) {
  api.get('shop/coupon', (call) => {
    const asked = query(call)
    const memberId = guestOrMember(call)?.member_id
    // Ids stand in for the time of creation. An order not named here leaves the list as it stands
    // in the data.
    const keys: Record<string, (id: number) => number> = { price: id => findCoupon(id)!.price, create_time: id => id }
    const key = keys[asked.order ?? '']
    const list = coupons.filter(({ type }) => !asked.type || type === asked.type).map(row => couponRecord(call, row, memberId))
    if (key) list.sort((a, b) => (key(a.id) - key(b.id)) * (asked.sort === 'desc' ? -1 : 1))
    return ok(rows(list, asked))
  })

  api.get('shop/coupon_type', () => ok(couponTypes))

  // The pattern admits digits only, so a word in this place does not end up here.
  api.get('shop/coupon/:id{\\d+}', (call) => {
    const found = findCoupon(call.req.param('id'))
    return found ? ok(couponRecord(call, found, guestOrMember(call)?.member_id)) : fail('优惠券不存在')
  })

  api.get('shop/coupon/qrcode/:id', (call) => {
    // The address takes its origin from the request, so the code leads back to the host that was
    // asked.
    const svg = renderSVG(`${new URL(call.req.url).origin}/addon/shop/pages/coupon/detail?coupon_id=${call.req.param('id')}`)
    return ok(keepUpload(call, new File([svg], 'qrcode.svg', { type: 'image/svg+xml' })))
  })

  api.post('shop/coupon', async (call) => {
    const found = findCoupon((await body(call)).coupon_id)
    if (!found) return fail('优惠券不存在')
    takeCoupon(call, found, member(call).member_id)
    return ok(null, '领取成功')
  })

  api.get('shop/member/coupon', (call) => {
    const asked = query(call)
    // A missing status, or 0, means the unused ones.
    const status = Number(asked.status) || 1
    // The status is judged on the held row, before heldRecord turns it into the answer's form.
    return ok(rows(mine(call).filter(row => statusOf(row) === status).map(heldRecord)
      .filter(({ type }) => !asked.type || asked.type === 'all' || type === asked.type), asked))
  })

  api.get('shop/member/coupon/status_count', call =>
    ok(STATUSES.map(([status, status_name]) => ({ status, status_name, count: mine(call).filter(row => statusOf(row) === status).length }))))
}
