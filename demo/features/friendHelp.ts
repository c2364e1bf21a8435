import { landing } from '../designs'
import { modules, type Poster } from '../modules'

const poster = (): Poster => ({ title: '帮我点一下', note: '帮好友省钱，自己也有礼', drawing: 'banners/group-buying.svg', url: '/addon/friend_help/pages/index', from: 'friend_help' })

modules.friend_help = {
  colors: ['#AB5500', '#FBEFE8'],
  designs: { DIY_FRIEND_HELP_INDEX: landing('好友助力', 'group-buying', '邀请好友，一起砍价') },
  home: [{ title: '好友助力', url: '/addon/friend_help/pages/index', drawing: 'help', place: 30 }],
  posters: { friend_help_goods: poster, friend_help_bargain_goods: poster },
}
