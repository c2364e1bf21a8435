import { findGoods } from '../catalogue'
import { card } from '../designs'
import { ok, picture, query, rows, type Api } from '../kit'
import { opens } from '../links'
import { modules } from '../modules'

modules.sow_community = {
  colors: ['#297A4F', '#E9F4EC'],
  home: [{ title: '社区', url: '/addon/sow_community/pages/index', drawing: 'community', place: 80 }],
  additions: [{
    page: 'DIY_SHOP_GOODS_DETAIL',
    below: 'ShopGoodsDetailEvaluate',
    items: () => opens({ url: '/addon/sow_community/pages/image/detail' }) ? [card('ShopGoodsDetailSow', { isShow: true, num: 6 })] : [],
  }],
}

const posts = [
  { goods: [1, 7], title: '豆豆换粮第七天，便便成形了', cover: 'scenes/picnic.svg', author: ['林小满', 'people/member-1.svg'], likes: 26 },
  { goods: [1, 11, 12], title: '周末去河边跑了两圈', cover: 'scenes/park-run.svg', author: ['周一航', 'people/member-2.svg'], likes: 41 },
  { goods: [2, 4, 6], title: '阿橘的新窗景位', cover: 'scenes/window-cat.svg', author: ['阿橘的铲屎官', 'people/member-4.svg'], likes: 58 },
  { goods: [1, 2], title: '午后的沙发归谁', cover: 'scenes/sofa-nap.svg', author: ['米米', 'people/member-3.svg'], likes: 33 },
].map(({ goods, title, cover, author: [nickname, headimg], likes }, index) => ({
  goods,
  post: {
    content_id: index + 1, content_type: 1, content_title: title, content_cover: picture(cover), image_num: 1,
    member_id: index + 1, member: { nickname, headimg: picture(headimg!) }, is_like: 0, like_num: likes,
  },
}))

export default function community(api: Api) {
  api.get('sow_community/treasure/content', (call) => {
    const goods = findGoods(query(call).treasure_id)
    const about = posts.filter(post => goods && post.goods.includes(goods.id)).map(({ post }) => post)
    return ok({
      treasure_info: goods ? { treasure_image: picture(goods.picture), treasure_name: goods.name, count: about.length } : {},
      list: rows(about, query(call)),
    })
  })
}
