import { landing, memberPage } from '../designs'
import { modules } from '../modules'

modules.pintuan = {
  colors: ['#BB365C', '#FBEDEF'],
  designs: {
    DIY_PINTUAN_INDEX: landing('拼团', 'group-buying', '两人成团，拼着更省'),
    DIY_PINTUAN_MEMBER_INDEX: memberPage('个人中心'),
  },
  home: [{ title: '拼团', url: '/addon/pintuan/pages/index', drawing: 'pintuan', place: 20 }],
  memberCentre: [{ title: '我的拼团', url: '/addon/pintuan/pages/my_spell', drawing: 'pintuan', place: 60 }],
  posters: {
    pintuan_goods: () => ({ title: '一起拼，更便宜', note: '还差你一个', drawing: 'banners/group-buying.svg', url: '/addon/pintuan/pages/index', from: 'pintuan' }),
  },
}
