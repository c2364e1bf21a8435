import { landing, memberPage } from '../designs'
import { modules } from '../modules'

modules.shop_giftcard = {
  colors: ['#934B98', '#F7EDF7'],
  designs: {
    DIY_SHOP_GIFTCARD_INDEX: landing('礼品卡', 'membership', '送给爱宠物的人'),
    DIY_SHOP_GIFTCARD_MEMBER_INDEX: memberPage('个人中心'),
  },
  home: [{ title: '礼品卡', url: '/addon/shop_giftcard/pages/index', drawing: 'giftcard', place: 70 }],
  memberCentre: [{ title: '礼品卡', url: '/addon/shop_giftcard/pages/member', drawing: 'giftcard', place: 50 }],
  posters: {
    shop_giftcard_give: () => ({ title: '送你一份心意', note: '打开看看里面是什么', drawing: 'banners/membership.svg', url: '/addon/shop_giftcard/pages/index', from: 'giftcard' }),
  },
}
