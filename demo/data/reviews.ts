export interface Review {
  goodsId: number
  nickname: string
  headimg: string
  scores: number
  content: string
  daysAgo: number
  images?: string[]
  reply?: string
}

const people = [
  ['豆豆妈妈', 'people/member-3.svg'], ['阿橘的铲屎官', 'people/member-2.svg'], ['周末遛狗', 'people/member-4.svg'],
  ['一只柯基', 'people/member-5.svg'], ['奶茶和布丁', 'people/member-6.svg'],
] as const

/** [goods, reviewer, stars, text, days ago, pictures, answer of the shop] */
const rows: [number, number, number, string, number, string[]?, string?][] = [
  [1, 0, 5, '挑食的豆豆也吃光了，颗粒大小正好。', 3, ['scenes/picnic.svg', 'pets/dog-corgi.svg']],
  [1, 2, 5, '回购第三次了，便便成形，毛也亮了不少。', 9],
  [1, 3, 4, '味道狗狗喜欢，袋口封条再紧一点就更好了。', 16, undefined, '谢谢您的建议，新批次已经换成双道封口。'],
  [1, 4, 3, '大型犬吃颗粒有点小，下次换别的。', 28],
  [2, 1, 5, '组装二十分钟，很稳，阿橘一上去就不肯下来。', 5, ['scenes/window-cat.svg', 'pets/cat-orange.svg', 'goods/cat-tree.svg']],
  [2, 4, 5, '颜色和家里沙发很搭。', 21],
  [3, 1, 5, '结团快，没什么灰，冲马桶也没堵过。', 2],
  [3, 4, 4, '除臭还行，多猫家庭要勤换。', 12],
  [4, 3, 5, '晚上放卧室也听不见声音，猫终于肯多喝水了。', 6, ['pets/cat-grey.svg']],
  [5, 1, 5, '打开就是整块鱼肉，汤都舔干净。', 4],
  [7, 4, 5, '换粮一周没有软便，推荐。', 8],
  [8, 2, 4, '咬了一个月还没坏，就是弹起来有点吵。', 14],
  [10, 1, 5, '五分钟累趴，性价比之王。', 1],
  [11, 3, 5, '尺码按表选就对，反光条晚上很显眼。', 11, ['scenes/park-run.svg']],
  [18, 0, 5, '睡进去就打呼噜。', 7, ['scenes/sofa-nap.svg']],
  [23, 2, 5, '没有刺鼻香味，洗完毛很蓬松。', 10, ['scenes/bath-time.svg']],
]

export const reviews: Review[] = rows.map(([goodsId, person, scores, content, daysAgo, images, reply]) => {
  const [nickname, headimg] = people[person]!
  return { goodsId, nickname, headimg, scores, content, daysAgo, images, reply }
})
