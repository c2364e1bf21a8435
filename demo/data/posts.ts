/**
 * Makes the posts that the community starts with: a handwritten list and 500 generated daily ones.
 * Both pass through one function that derives author, likes, clip, pictures, topics and age from
 * the position in the list by remainders, without chance, so the same posts come out each time.
 * Overrides for single ids are spread in last and win over the derived values. Ids of posts,
 * categories and topics all follow from the order of their lists, counted from 1.
 */
export interface PostSeed {
  id: number
  author: number
  category: number
  /** Drawings; the first is the cover. */
  pictures: string[]
  clip?: string
  /** Of the cover, in px. */
  size?: [number, number]
  title: string
  text: string
  likes: number
  goods: number[]
  topics: number[]
  status: number
  reason: string
  daysAgo: number
  /** When it was written, where that was in this visit. */
  time?: string
  comments: 'on' | 'off' | 'reviewed'
}

/** Those who write in the community; the first three are members who can log in. */
export const writers = [
  { member_id: 1, nickname: '林小满', headimg: 'people/member-2.svg' },
  { member_id: 2, nickname: '周一航', headimg: 'people/member-1.svg' },
  { member_id: 3, nickname: '米米', headimg: 'people/member-3.svg' },
  { member_id: 4, nickname: '阿橘的铲屎官', headimg: 'people/member-4.svg' },
  { member_id: 5, nickname: '一只叫做年糕的柯基和它的两位室友', headimg: 'people/member-5.svg' },
  { member_id: 6, nickname: '奶茶和布丁', headimg: 'people/member-6.svg' },
  // Has written nothing yet.
  { member_id: 7, nickname: '楼下咖啡店', headimg: 'people/member-3.svg' },
]

/**
 * 每日一拍 comes fifth and so gets the id that DAILY holds. A category put in before it would break
 * that pair and shift the first column of the handwritten posts.
 */
export const postCategories = ['日常', '喂养', '健康', '训练', '每日一拍'].map((category_name, index) => ({ category_id: index + 1, category_name }))
/** Hundreds of short posts, to see how long lists behave. They stand in their own category only. */
export const DAILY = 5

/**
 * The seeds use ids 1 to 5 only, so topics 6 and 7 have no seeded post.
 */
export const topics = ['换粮七天', '猫咪睡姿大赛', '河边遛狗', '第一次看兽医', '会坐下了', '今天也要多喝水', '从收容所回家的第一百天'].map((topic_name, index) => ({ topic_id: index + 1, topic_name }))

const scenes = ['scenes/picnic.svg', 'scenes/park-run.svg', 'scenes/window-cat.svg', 'scenes/sofa-nap.svg', 'scenes/bath-time.svg', 'scenes/vet-visit.svg']
/**
 * Cats stand at even places and dogs at odd ones. The same names serve the folders pets and tall,
 * and the remainders by 12 below depend on the length of this list, as those by 6 do on the
 * scenes.
 */
const pets = ['cat-black', 'dog-corgi', 'cat-calico', 'dog-husky', 'cat-grey', 'dog-poodle', 'cat-orange', 'dog-pug', 'cat-siamese', 'dog-retriever', 'cat-white', 'dog-shiba']

/**
 * Keyed by post id, not by index. A field given here replaces the derived one whole, so post 1
 * shows just these three pictures; fields left out keep what seed works out.
 */
const extras: Record<number, Partial<PostSeed>> = {
  1: { goods: [1, 7], topics: [1], pictures: ['scenes/picnic.svg', 'pets/dog-corgi.svg', 'goods/dog-food.svg'] },
  2: { goods: [1, 11, 12], topics: [3] },
  3: { goods: [2, 4, 6], topics: [2], pictures: ['scenes/window-cat.svg'] },
  4: { goods: [1, 2], topics: [2, 5] },
  5: { comments: 'reviewed' },
  6: { comments: 'off' },
  9: { pictures: ['pets/cat-orange.svg', 'scenes/sofa-nap.svg', 'tall/cat-grey.svg', 'scenes/window-cat.svg', 'pets/cat-white.svg', 'pets/cat-black.svg'] },
  // What strangers write.
  7: { text: '<p style="min-height:4000px;color:red">先称体重，再算分量。</p>\n<p>每天<b>两顿</b>，<a href="https://example.com/gift">点这里领红包</a>。</p><script>document.title = "got you"</script><style>page { display: none }</style>' },
  8: { text: '体重<5kg 的猫，每天 200ml；\n体重>5kg 的，多加一小碗。\n\n夏天水碗放两处，3>2 处更好。' },
  11: { text: '我们从坐下开始练，一次只教一个动作，做对了马上给零食🐶🐶🐶🐶🐶🐶🐶🐶🐶🐶🐶，每次不超过五分钟。' },
  // Of member 1, one in every state.
  13: { author: 1, status: 1 },
  19: { author: 1, status: -1, reason: '图片里有手机号码，请遮住后重新提交' },
  25: { author: 1, status: -2, reason: '' },
  31: { author: 1, status: 0 },
}

/** [category, title, text] */
const written: [number, string, string][] = [
  [2, '豆豆换粮第七天，便便成形了', '从四分之一开始，每两天加一点新粮。第三天有点软，减回去一天就好了。第七天全换完，胃口也好。'],
  [1, '周末去河边跑了两圈', '风不大，草地刚好干。回家喝了半碗水，倒头就睡。'],
  [1, '阿橘的新窗景位', '把猫爬架搬到窗边以后，它一整天都在看麻雀。'],
  [1, '午后的沙发归谁', '谁先到归谁。输的那个睡地毯。'],
  [3, '第一次体检，比想象中顺利', '提前三天把航空箱放在客厅，里面铺旧毛巾。到医院没有叫，抽血也很快。'],
  [1, '公告：周日河边合照，一起来吗', '上午九点，石桥东边集合。带水碗和牵引绳。'],
  [2, '一天到底喂多少', ''],
  [2, '夏天怎么让猫多喝水', ''],
  [1, '六只猫的午睡时间', '按体重排的队，谁也不肯动。'],
  [4, '三天学会等一等', '先把碗拿高，坐下才放下来。第二天它自己就坐好了。'],
  [4, '坐下、握手、转圈', ''],
  [3, '换季掉毛，我做了三件事', '每天梳五分钟，多喝水，鱼油隔天一粒。两周以后黑裤子终于能穿了。'],
  [1, '新来的邻居是只哈士奇', '隔着栅栏聊了一下午。'],
  [2, '罐头开封以后放多久', '盖紧放冰箱，两天内吃完。喂之前放到室温，胃不舒服的猫尤其要注意。'],
  [1, '下雨天的客厅运动会', '逗猫棒加纸箱，十分钟就都累趴了。'],
  [3, '刷牙从一根手指开始', '先蘸肉汤让它舔，一周后再换牙刷。不急。'],
  [4, '召回练习：名字只叫一次', '叫一次就等。来了给最好吃的，没来就走近再试，不要一直喊。'],
  [1, '洗完澡判若两狗', '吹干用了四十分钟，蓬松度翻倍。'],
  [1, '搬家第一周的小本子', '第一天躲床底，第三天出来吃饭，第六天占了我的枕头。'],
  [2, '自制冻干拌饭的比例', '主粮七，冻干二，温水一。先少量试，看第二天的便便。'],
  [3, '驱虫日历分享', '体外每月一次，体内三个月一次。写在冰箱上最不容易忘。'],
  [1, '它学会了开抽屉', '现在零食搬到了最高的柜子，它开始研究椅子。'],
  [4, '不扑人训练记录', '扑上来就转身，四脚着地再打招呼。全家要统一，外婆除外。'],
  [1, '雪地里的第一串脚印', '脚底记得擦干，趾缝里的冰会疼。'],
  [2, '这款粮我家不适合', '颗粒太大，咬两口就吐。给了楼下的金毛，它很满意。'],
  [1, '阳台改造，封窗第一', '先装金刚网，再放猫草和垫子。安全最要紧。'],
  [3, '老年犬的关节，地垫很重要', '家里铺了防滑垫以后，它又肯自己走去喝水了。'],
  [1, '谁把毛线球拆了', '两位嫌疑猫都在现场，都说不是自己。'],
  [4, '笼内训练不是关禁闭', '门开着，里面放最喜欢的毯子。让它自己走进去。'],
  [1, '和布丁的第五百天', '从巴掌大到占半张床。谢谢你来我们家。'],
  [1, '早上六点的闹钟', '不用设置，不能关闭，还会踩脸。'],
  [2, '幼猫一天吃几顿', '三个月前四到五顿，半岁三顿，一岁以后两顿。少量多次，胃没有负担。'],
  [3, '绝育以后的十天', '圈戴满十天，伤口不沾水，少跳高。第十一天复诊一切正常。'],
  [1, '在咖啡店遇到三只柯基', '屁股排成一排，老板说今天不用放音乐了。'],
  [4, '坐电梯不紧张了', '先进去站一站就出来，一次比一次久。用了两个星期。'],
  [1, '纸箱的第一百种用法', '快递拆完先别扔，它比你更需要。'],
  [2, '南瓜拌饭，换季专用', '蒸软压成泥，一勺就够。不放盐不放糖。'],
  [1, '猫和加湿器的对峙', '看了四十分钟，最后决定坐在上面。'],
  [3, '耳朵有味道先别乱滴药', '先去看医生，是耳螨还是真菌，用的药不一样。'],
  [1, '河边捡到的木棍收藏', '第十七根，已经放不进门了。'],
  [4, '散步不拉绳的小技巧', '绳子一紧就停，松了再走。第一天走了五十米，第十天走到了河边。'],
  [1, '夕阳下的大耳朵', '光从耳朵里透过来，是橘子味的。'],
  [2, '水碗离饭盆远一点', '猫不喜欢吃饭和喝水在一起，分开以后每天多喝小半碗。'],
  [1, '终于拍到打哈欠的瞬间', '连拍两百张，用了一张。'],
  [3, '剪指甲不流血的方法', '对着光看血线，只剪尖尖。剪一个给一颗零食。'],
  [1, '布偶和扫地机器人的友谊', '从害怕到搭车，一共三天。'],
  [4, '和邻居的狗好好打招呼', '先闻侧面，不要正面冲。三秒就分开，夸一夸。'],
  [1, '今天的云像骨头', '只有它和我同时抬了头。'],
  [2, '零食别超过一成', '算在一天的总量里，给了零食，饭就少一点。'],
  [1, '冬天的窝搬到暖气边', '半小时以后，家里所有动物都在那里。'],
  [3, '晕车的小狗有救了', '空腹上车，开一点窗，前两次只坐五分钟。'],
  [1, '它把拖鞋还回来了', '少了一只，但态度很好。'],
  [4, '学会了自己进航空箱', '每天在里面吃饭，两周以后一说出门它就进去。'],
  [1, '一张全家福拍了三个月', '四个人两只猫，总有一个在看别处。'],
  [2, '挑食的猫怎么劝', '定点定时，二十分钟收碗。第三天它就不演了。'],
  [1, '楼下的橘猫有名字了', '叫站长，因为每天在车站送大家上班。'],
  [3, '眼屎的颜色要留意', '透明和浅褐色正常，黄绿色就去医院。'],
  [1, '今天也想请假陪它', '它今天也想让我快点出门。'],
  [4, '听到门铃不叫了', '门铃响就撒一把零食在垫子上。现在门铃一响，它先去垫子。'],
  [1, '晚安，明天见', '灯关了，尾巴还在摇。'],
]

const seed = (index: number, [category, title, text]: [number, string, string]): PostSeed => {
  const id = index + 1
  // Covers go round pet, scene, tall picture. The extra step after every six posts varies the
  // choice: indexes 1 and 7 would both give scene 1, but 7 + 1 = 8 leaves 2, the window cat. Index
  // 2 gives 10 and so tall/cat-white.svg.
  const cover = index % 3 === 1 ? scenes[(index + Math.floor(index / 6)) % 6]! : `${index % 3 ? 'tall' : 'pets'}/${pets[(index * 5 + Math.floor(index / 6)) % 12]}.svg`
  // Index 1 (post 2) gets author 2, 43 likes, the park-run clip, topic 3 and an age of 0.8 days.
  // Authors run from 1 to 6, which keeps writer 7 without posts, and likes from 6 to 95. Every
  // fifth post has three pictures. Age grows with the index, so the list runs from the newest to
  // the oldest.
  return {
    id, category, title, text, author: index % 6 + 1, likes: (index * 37) % 90 + 6, status: 2, reason: '', comments: 'on',
    clip: id % 4 === 2 ? `upload/clips/${index % 8 === 1 ? 'park-run' : 'window-cat'}.webm` : undefined,
    pictures: id % 5 ? [cover] : [cover, scenes[id % 6]!, `pets/${pets[id % 12]}.svg`], goods: [], topics: [[index % 5 + 1], [3], [], []][index % 4]!,
    daysAgo: index * 0.7 + 0.1,
    ...extras[id],
  }
}

/**
 * The id is the place in the list plus one, so a row inserted in the middle renumbers those behind
 * it and gives them the wrong extras. Posts 7, 8 and 11 have an empty text in their row and take
 * it from there.
 */
export const postSeeds = written.map((post, index) => seed(index, extras[index + 1]?.text ? [post[0], post[1], extras[index + 1]!.text!] : post))

/**
 * Starting at index 1000 gives ids 1001 to 1500, clear of the handwritten posts and their extras,
 * and ages from 700 days up, so these are older than the others. Even indexes show a cat from
 * pets, odd ones a dog from tall. Goods and topics are emptied to keep them out of those lists.
 */
export const dailySeeds = Array.from({ length: 500 }, (_, index): PostSeed => ({
  ...seed(index + 1000, [DAILY, `第 ${index + 1} 天`, '今天也很好。']),
  pictures: [index % 2 ? `tall/${pets[index % 12]}.svg` : `pets/${pets[index % 12]}.svg`],
  goods: [], topics: [],
}))
