/**
 * Builds one list of goods reviews from two compact tables, one for the purchases of member 1 and
 * one for other customers. The rows are tuples, so the position of a value decides its meaning,
 * and the two tables differ in their first columns. Both are mapped to the same shape, with those
 * of member 1 first; only these carry the row of an order.
 */
export interface Review {
  goodsId: number
  /** The goods row of the order, where that is one of the demo's. */
  rowId?: number
  nickname: string
  headimg: string
  scores: number
  content: string
  daysAgo: number
  images?: string[]
  /**
   * Missing where the shop hasn't answered. A row with an answer but no pictures must hold
   * undefined in the place before it.
   */
  reply?: string
}

/**
 * The second column of the customers' table is an index into this list, from 0. New people belong
 * at the end, or existing reviews change their author.
 */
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

/** Of the orders of member 1: [goods row of the order, goods, stars, text, days ago, pictures, answer of the shop] */
const own: [number, number, number, string, number, string[]?, string?][] = [
  [851, 11, 5, '豆豆第一次戴就肯走，跑起来也不勒脖子。四个扣子都能调，换季长胖了还能用。', 20, ['scenes/park-run.svg', 'goods/harness.svg', 'pets/dog-corgi.svg'], '谢谢小满！反光条记得别用热水洗哦。'],
  [852, 12, 4, '手感好，就是比想的重一点。', 20, ['goods/leash.svg']],
  [1151, 5, 5, '三箱囤起来过冬。', 41, ['goods/cat-food-can.svg', 'pets/cat-orange.svg', 'scenes/window-cat.svg', 'pets/cat-grey.svg', 'scenes/sofa-nap.svg'], '收到！下次有新口味先给您留着。'],
  [1152, 10, 3, '羽毛三天就被拆了，杆子倒是结实。', 41],
  [1153, 10, 5, '送的也一样好玩。', 41],
  [1351, 3, 2, '结团不如以前。', 56],
  [1451, 7, 5, '吃得香，便便也正常。', 72],
  [1551, 8, 1, '少了一只球。', 89, undefined, '抱歉给您添麻烦了，退款已经办好。'],
  [1651, 9, 5, '一梳一大把毛，解压。', 106, ['goods/brush.svg', 'pets/cat-white.svg']],
  [1751, 13, 5, '训练奖励就靠它。', 122],
  [1851, 14, 4, '味道挺香，咬得也久。', 139, ['goods/dog-treats.svg', 'pets/dog-pug.svg', 'pets/dog-shiba.svg', 'scenes/picnic.svg']],
  [1951, 15, 5, '两只狗抢着玩。', 156],
  [2051, 19, 5, '软到我也想盖。', 173, ['goods/blanket.svg']],
  [2151, 22, 5, '灯一亮血线清清楚楚。', 190],
  [2251, 23, 4, '泡沫细，冲得干净。', 207],
  [2351, 24, 5, '掺在粮里看不出来，都吃了。', 224],
]

/**
 * The order row tells apart what the goods id can't: rows 1152 and 1153 are both goods 10, with 3
 * and 5 stars.
 */
export const reviews: Review[] = [
  ...own.map(([rowId, goodsId, scores, content, daysAgo, images, reply]) => ({ goodsId, rowId, nickname: '林小满', headimg: 'people/member-2.svg', scores, content, daysAgo, images, reply })),
  ...rows.map(([goodsId, person, scores, content, daysAgo, images, reply]) => {
    // Person 0 becomes 豆豆妈妈 with member-3.svg. The assertion hides a wrong index from the type
    // check, and destructuring would then throw while the module loads.
    const [nickname, headimg] = people[person]!
    return { goodsId, nickname, headimg, scores, content, daysAgo, images, reply }
  }),
]
