import { landing, memberPage } from '../designs'
import { modules } from '../modules'

modules.seckill = {
  colors: ['#C4382B', '#FCEEEC'],
  designs: {
    DIY_SECKILL_INDEX: landing('限时秒杀', 'flash-sale', '每天四场，先到先得'),
    DIY_SECKILL_MEMBER_INDEX: memberPage('个人中心'),
  },
  home: [{ title: '限时秒杀', url: '/addon/seckill/pages/index', drawing: 'seckill', place: 10 }],
}
