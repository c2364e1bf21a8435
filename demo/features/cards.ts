import { memberHead, plain } from '../designs'
import { opens } from '../links'
import { modules } from '../modules'

const purchase = '/addon/svip_card/pages/card/purchase'

modules.svip_card = {
  colors: ['#876114', '#F7F0E5'],
  home: [{ title: '会员卡', url: purchase, drawing: 'svip', place: 90 }],
  additions: [
    ...['DIY_MEMBER_INDEX', 'DIY_SHOP_MEMBER_INDEX'].map(page => ({
      page,
      below: 'ShopMemberInfo',
      items: () => opens({ url: purchase })
        ? [plain('MemberLevel', { titleStyle: { text: '开通会员卡' }, subTitleStyle: { text: '商品享会员价' }, btnStyle: { text: '去开通' }, link: memberHead.memberLink })]
        : [],
    })),
    { page: 'DIY_SHOP_GOODS_DETAIL', below: 'ShopGoodsDetailDesc', items: () => [{ componentName: 'SvipGuideBar', enabled: 1 }] },
  ],
}
modules.ai_member_card = {}
modules.ai_point_card = {}
