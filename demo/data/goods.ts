/**
 * Builds the goods of the shop from short drafts. A draft lists the dimensions, a price table and
 * the exceptions; from these every combination is formed, those that aren't made are dropped, and
 * the rest become SKUs with an id, a price and a stock. Missing settings get their defaults on the
 * way. Ids come from positions, both of the goods in the list and of the SKU in its goods, and
 * other demo data names them as plain numbers, so order matters here.
 */
export interface Sku {
  id: number
  /** One value for each dimension of the goods; empty when it comes in one form only. */
  values: string[]
  price: number
  /**
   * Higher than the price in each draft below; nothing checks this, so keep it in mind when
   * changing a price.
   */
  marketPrice: number
  /**
   * 0 means sold out: the SKU still exists and keeps its id.
   */
  stock: number
}

export interface Goods {
  id: number
  picture: string
  /**
   * Starts with `picture`, which is put in front when the goods are built. Drafts list just the
   * further ones, so repeating it there would show it twice.
   */
  gallery: string[]
  video?: string
  name: string
  subTitle: string
  unit: string
  /** A category of the second level. */
  category: number
  brand: string
  sold: number
  /**
   * Plain text typed by hand, such as the name of a promotion or the title of a coupon. Renaming
   * either one leaves the label here as it was.
   */
  labels: string[]
  /**
   * Set apart from delivery: the grooming service needs both kind "virtual" and delivery
   * ['virtual'], as neither follows from the other.
   */
  kind: 'real' | 'virtual'
  /** Dimension → its values, in the order in which they are offered. */
  specs: Record<string, string[]>
  skus: Sku[]
  /** The SKU that the goods page shows first. */
  shown: number
  /** Pieces in one order or for one member; 0 = as many as there are. */
  limit: { max: number, min: number, per: 'order' | 'member' }
  /**
   * An empty list is a valid value and differs from a missing one in a draft, which stands for
   * express, store and local delivery.
   */
  delivery: string[]
  /**
   * The keys are free, and differ from goods to goods: the harness uses its sizes S, M and L as
   * keys.
   */
  facts: Record<string, string>
  onSale: boolean
  /** Sold through its link only, in no list. */
  hidden: boolean
  /**
   * One figure for the whole goods, whatever the SKU: goods 7 has 19.9, while its SKUs cost from
   * 32 to 318. Undefined when there is no such offer.
   */
  newcomerPrice?: number
  /** Of the price, with an SVIP card: 9 for 9折. */
  svipRate?: number
  collected: number
}

/** [price, market price, stock] */
type Price = [number, number, number]

/**
 * What has to be written for one goods. The optional parts are filled in by `finish`; id, skus and
 * collected can't be given here, since they are computed.
 */
interface Draft extends Partial<Pick<Goods, 'gallery' | 'video' | 'labels' | 'kind' | 'delivery' | 'onSale' | 'hidden' | 'newcomerPrice' | 'svipRate' | 'specs'>> {
  picture: string
  name: string
  subTitle: string
  unit: string
  category: number
  brand: string
  sold: number
  /** One price, or one for each value of the last dimension. */
  price: Price | Record<string, Price>
  /** Values that start with one of these are sold out, or aren't made at all. */
  soldOut?: string[]
  /**
   * Entries of both lists are compared with the whole combination, its values joined by commas in
   * the order of the dimensions, as in '三文鱼,5kg'. A single value is enough only where the goods
   * have one dimension, like '鸡肉鲜虾'. A sold-out combination remains with stock 0; one that isn't
   * made gets no SKU at all.
   */
  notMade?: string[]
  /**
   * A whole combination in the same comma form, '榆蓝,M,单件' for example. Without it, or when nothing
   * matches, the first SKU is shown.
   */
  shown?: string
  /**
   * May be given in part: { max: 5 } becomes max 5, min 0, per 'member'.
   */
  limit?: Partial<Goods['limit']>
  facts: Record<string, string>
}

/**
 * Forms every combination, one dimension at a time: each row so far is repeated for each value of
 * the next list. Two colours and two lengths give 榆蓝 1.5m, 榆蓝 3m, 珊瑚红 1.5m, 珊瑚红 3m, so the last
 * dimension changes fastest. The start must be one empty row, not an empty list: it is what
 * multiplies, and it gives goods without dimensions their single SKU with no values.
 */
const combine = (lists: string[][]): string[][] =>
  lists.reduce<string[][]>((rows, values) => rows.flatMap(row => values.map(value => [...row, value])), [[]])

/**
 * Turns a draft into complete goods. The SKUs come first, because `shown` is looked up among them.
 * At least one combination has to be left after `notMade`, or reading the id of the first SKU
 * throws.
 */
const finish = (draft: Draft, index: number): Goods => {
  // Counted from 1, so the draft at index 9 becomes goods 10 and its first SKU 1001.
  const id = index + 1
  const specs = draft.specs ?? {}
  // Object.values follows the order in which the dimensions are written, and that order decides
  // the rows, the joined texts and which dimension sets the price. Dropping comes before
  // numbering, so ids have no gaps: the dog food has 3 × 4 = 12 combinations, loses one and gets
  // 101 to 111, with '牛肉南瓜,2.5kg' as 109. A new entry in `notMade` therefore moves the ids after
  // it.
  const skus = combine(Object.values(specs))
    .filter(values => !draft.notMade?.includes(values.join()))
    .map((values, position): Sku => {
      // An array is one price for all SKUs; otherwise the last value picks the row, so '三文鱼,2.5kg'
      // costs what '2.5kg' says, 128. Each value of the last dimension needs a row, even if its
      // stock is 0: with a missing one the destructuring throws while the module loads.
      const [price, marketPrice, stock] = Array.isArray(draft.price) ? draft.price : draft.price[values.at(-1) ?? '']!
      // A hundred ids are set aside for each goods. The 101st SKU of goods 1 would get 201, which
      // is the first SKU of goods 2. `soldOut` overrides the stock of the price row: 107,
      // '三文鱼,5kg', has 0 instead of 35.
      return { id: id * 100 + position + 1, values, price, marketPrice, stock: draft.soldOut?.includes(values.join()) ? 0 : stock }
    })
  // Defaults are filled in with ??, which replaces only null and undefined. So onSale: false and
  // delivery: [] in a draft survive, where || would turn the false into true.
  return {
    id, specs, skus,
    picture: draft.picture,
    gallery: [draft.picture, ...draft.gallery ?? []],
    video: draft.video,
    name: draft.name,
    subTitle: draft.subTitle,
    unit: draft.unit,
    category: draft.category,
    brand: draft.brand,
    sold: draft.sold,
    labels: draft.labels ?? [],
    kind: draft.kind ?? 'real',
    shown: (skus.find(sku => sku.values.join() === draft.shown) ?? skus[0]!).id,
    limit: { max: 0, min: 0, per: 'member', ...draft.limit },
    delivery: draft.delivery ?? ['express', 'store', 'local_delivery'],
    facts: draft.facts,
    onSale: draft.onSale ?? true,
    hidden: draft.hidden ?? false,
    newcomerPrice: draft.newcomerPrice,
    svipRate: draft.svipRate,
    collected: Math.round(draft.sold / 7),
  }
}

/**
 * Add new drafts at the end. One put in between shifts the id of all that follow, and with it the
 * SKU ids, while discounts, help offers, gift cards and forms go on naming the old numbers: goods
 * 20 and 21 have to remain the carrier and the locator tag for the engraving form to fit.
 */
const drafts: Draft[] = [
  {
    picture: 'goods/dog-food.svg', gallery: ['pets/dog-corgi.svg', 'pets/dog-retriever.svg', 'pets/dog-shiba.svg', 'goods/dog-treats.svg'],
    name: '冻干双拼狗粮 鸡肉蔬菜配方 小颗粒 成犬通用', subTitle: '鲜鸡肉做主料，小颗粒好咀嚼', unit: '袋', category: 11, brand: '榆小厨', sold: 2316, svipRate: 9,
    labels: ['满199减30', '新粮尝鲜券'], shown: '鸡肉蔬菜,2.5kg', limit: { max: 5 },
    specs: { 口味: ['鸡肉蔬菜', '三文鱼', '牛肉南瓜'], 净含量: ['1.5kg', '2.5kg', '5kg', '10kg'] },
    price: { '1.5kg': [82, 99, 120], '2.5kg': [128, 159, 86], '5kg': [239, 299, 35], '10kg': [439, 559, 0] },
    soldOut: ['三文鱼,5kg'], notMade: ['牛肉南瓜,1.5kg'],
    facts: { 适用: '12个月以上成犬', 原料: '鸡肉、三文鱼油、糙米、胡萝卜', 保质期: '18个月', 产地: '山东青岛' },
  },
  {
    picture: 'goods/cat-tree.svg', gallery: ['pets/cat-orange.svg', 'pets/cat-grey.svg'],
    name: '剑麻猫爬架 三层', subTitle: '加厚底板不晃动，带小窝和吊球', unit: '件', category: 24, brand: '榆树下', sold: 864, svipRate: 9,
    labels: ['满199减30'], delivery: ['express', 'local_delivery'],
    specs: { 颜色: ['榆木蓝', '燕麦白'], 高度: ['三层 98cm', '四层 136cm'] },
    price: { '三层 98cm': [239, 299, 42], '四层 136cm': [329, 399, 18] },
    facts: { 材质: '实木板、剑麻绳、短绒布', 承重: '15kg', 安装: '附工具，约20分钟' },
  },
  {
    picture: 'goods/cat-litter.svg', gallery: ['pets/cat-white.svg'],
    name: '原味豆腐猫砂 低尘易冲', subTitle: '结团快不粘底，可冲马桶', unit: '份', category: 22, brand: '榆树下', sold: 5208, svipRate: 9.5,
    labels: ['满199减30'], shown: '6L×4包', specs: { 规格: ['6L×1包', '6L×4包', '6L×8包'] },
    price: { '6L×1包': [23.9, 29.9, 300], '6L×4包': [79.9, 99, 210], '6L×8包': [149, 189, 66] },
    facts: { 主料: '豌豆纤维、玉米淀粉', 颗粒: '2mm', 净含量: '每包2.5kg' },
  },
  {
    picture: 'goods/fountain.svg', gallery: ['pets/cat-orange.svg'],
    name: '循环活水饮水机 静音', subTitle: '2.5L大水箱，缺水自动断电', unit: '台', category: 31, brand: '蓝榆', sold: 1490,
    labels: ['满199减30'], specs: { 颜色: ['云白', '雾蓝'] }, price: [139, 169, 58],
    facts: { 容量: '2.5L', 噪音: '低于30分贝', 供电: 'USB 5V', 质保: '一年' },
  },
  {
    picture: 'goods/cat-food-can.svg', gallery: ['pets/cat-calico.svg'],
    name: '三文鱼猫罐头 12罐', subTitle: '整块鱼肉看得见，汤汁多多', unit: '箱', category: 21, brand: '榆小厨', sold: 3377, svipRate: 9,
    labels: ['满199减30'], specs: { 口味: ['三文鱼', '金枪鱼', '鸡肉鲜虾'] }, price: [69, 88, 160], soldOut: ['鸡肉鲜虾'], newcomerPrice: 39.9,
    facts: { 净含量: '85g×12罐', 适用: '3个月以上猫咪', 保质期: '24个月' },
  },
  {
    picture: 'goods/scratcher.svg', gallery: ['pets/cat-siamese.svg'],
    name: '剑麻猫抓柱 稳固底座', subTitle: '粗剑麻绳耐抓，底座加宽', unit: '件', category: 24, brand: '榆树下', sold: 1128,
    shown: '高60cm', specs: { 高度: ['高45cm', '高60cm', '高80cm'] },
    price: { 高45cm: [49.8, 59, 77], 高60cm: [65.8, 79, 91], 高80cm: [88, 109, 0] },
    facts: { 材质: '剑麻绳、密度板', 底座: '40cm×40cm' },
  },
  {
    picture: 'goods/cat-food.svg', gallery: ['pets/cat-grey.svg', 'pets/cat-orange.svg'],
    name: '鲜肉全价猫粮 鸡肉三文鱼', subTitle: '高肉含量，照顾敏感肠胃', unit: '袋', category: 21, brand: '榆小厨', sold: 4102, svipRate: 9,
    labels: ['满199减30', '新粮尝鲜券'], shown: '成猫,2kg', specs: { 阶段: ['幼猫', '成猫'], 净含量: ['400g', '2kg', '6kg'] },
    price: { '400g': [32, 39, 260], '2kg': [118, 148, 133], '6kg': [318, 399, 27] }, newcomerPrice: 19.9,
    facts: { 原料: '鸡肉、三文鱼、鸡肝、豌豆', 保质期: '18个月', 产地: '浙江湖州' },
  },
  {
    picture: 'goods/ball.svg', gallery: ['pets/dog-retriever.svg'],
    name: '耐咬弹力球 三只装', subTitle: '天然橡胶，咬不烂弹得高', unit: '份', category: 14, brand: '跑跑', sold: 2045,
    specs: { 直径: ['5cm', '7cm'] }, price: { '5cm': [19.9, 29, 180], '7cm': [25.9, 36, 140] },
    facts: { 材质: '天然橡胶', 适用: '5cm 小型犬，7cm 中大型犬' },
  },
  {
    picture: 'goods/brush.svg', gallery: ['pets/dog-husky.svg'],
    name: '一键退毛梳 长短毛通用', subTitle: '圆头梳齿不伤皮肤，浮毛一推就掉', unit: '把', category: 41, brand: '蓝榆', sold: 1876,
    specs: { 颜色: ['珊瑚红', '榆蓝'] }, price: [25, 39, 204],
    facts: { 材质: 'ABS、不锈钢', 尺寸: '18cm×9cm' },
  },
  {
    picture: 'goods/feather-toy.svg', gallery: ['pets/cat-black.svg'], video: 'clips/window-cat.webm',
    name: '羽毛逗猫棒 可伸缩', subTitle: '送两只替换头，伸长可到90cm', unit: '支', category: 23, brand: '跑跑', sold: 3954,
    price: [12.8, 19.8, 390], newcomerPrice: 6.6,
    facts: { 材质: '天然羽毛、玻璃纤维', 长度: '38–90cm' },
  },
  {
    picture: 'goods/harness.svg', gallery: ['pets/dog-corgi.svg'],
    name: '轻量胸背带 反光防挣脱', subTitle: '四处可调，夜里也看得见', unit: '件', category: 13, brand: '跑跑', sold: 967,
    labels: ['满199减30'], shown: '榆蓝,M,单件', specs: { 颜色: ['榆蓝', '珊瑚红', '草绿'], 尺码: ['S', 'M', 'L'], 套装: ['单件', '配牵引绳'] },
    price: { 单件: [59, 79, 48], 配牵引绳: [89, 119, 26] }, soldOut: ['珊瑚红,L,单件', '珊瑚红,L,配牵引绳', '草绿,S,单件'], notMade: ['草绿,L,单件', '草绿,L,配牵引绳'],
    facts: { S: '胸围34–44cm', M: '胸围42–56cm', L: '胸围54–72cm' },
  },
  {
    picture: 'goods/leash.svg', gallery: ['pets/dog-poodle.svg'],
    name: '缓冲牵引绳 手握舒适', subTitle: '内藏弹力段，突然一冲也不勒手', unit: '条', category: 13, brand: '跑跑', sold: 1312,
    specs: { 颜色: ['榆蓝', '珊瑚红'], 长度: ['1.5m', '3m'] }, price: { '1.5m': [36, 49, 99], '3m': [46, 62, 71] },
    facts: { 材质: '尼龙织带、锌合金扣', 承拉: '120kg' },
  },
  {
    picture: 'goods/dog-treats.svg', gallery: ['pets/dog-shiba.svg'],
    name: '手撕鸡胸肉条 低温烘干', subTitle: '只有鸡胸肉，训练奖励正好', unit: '袋', category: 12, brand: '榆小厨', sold: 2890, svipRate: 9.5,
    labels: ['满199减30'], specs: { 净含量: ['100g', '400g'] }, price: { '100g': [22.9, 29, 340], '400g': [76, 96, 88] },
    facts: { 原料: '鸡胸肉', 保质期: '12个月', 贮存: '开封后请冷藏' },
  },
  {
    picture: 'goods/dog-bone.svg', gallery: ['pets/dog-pug.svg'],
    name: '洁齿磨牙棒 羊奶味', subTitle: '每天一根，口气清新', unit: '盒', category: 12, brand: '榆小厨', sold: 1655,
    specs: { 规格: ['小型犬 28根', '中大型犬 14根'] }, price: [45, 58, 112], limit: { min: 2, max: 10, per: 'order' },
    facts: { 原料: '马铃薯淀粉、羊奶粉', 提示: '两盒起购，每单最多10盒' },
  },
  {
    picture: 'goods/rope-toy.svg', gallery: ['pets/dog-husky.svg'],
    name: '棉绳拔河玩具', subTitle: '陪玩拉扯都合适，脏了能机洗', unit: '件', category: 14, brand: '跑跑', sold: 742,
    price: [18.5, 26, 153],
    facts: { 材质: '纯棉绳', 长度: '36cm' },
  },
  {
    picture: 'goods/catnip-fish.svg', gallery: ['pets/cat-calico.svg'],
    name: '猫薄荷小鱼抱枕', subTitle: '里面是真的猫薄荷，可拆开添补', unit: '只', category: 23, brand: '跑跑', sold: 2208,
    specs: { 大小: ['20cm', '35cm'] }, price: { '20cm': [15.9, 22, 240], '35cm': [26.9, 36, 120] },
    facts: { 填充: 'PP棉、猫薄荷', 清洗: '取出内胆后可水洗' },
  },
  {
    picture: 'goods/bowl.svg', gallery: ['pets/dog-poodle.svg'],
    name: '斜口陶瓷碗 护颈高脚', subTitle: '低头不累，重心低不易打翻', unit: '只', category: 31, brand: '蓝榆', sold: 1533,
    specs: { 颜色: ['榆蓝', '燕麦白'], 容量: ['300ml', '600ml'] }, price: { '300ml': [32, 42, 166], '600ml': [45, 58, 93] },
    facts: { 材质: '釉下彩陶瓷', 高度: '11cm', 清洗: '可用洗碗机' },
  },
  {
    picture: 'goods/bed.svg', gallery: ['pets/dog-pug.svg', 'pets/cat-white.svg'],
    name: '云朵深睡窝 可拆洗', subTitle: '一圈厚边当枕头，四季都能睡', unit: '个', category: 32, brand: '榆树下', sold: 1981,
    labels: ['满199减30'], shown: '雾蓝,M 60cm', specs: { 颜色: ['雾蓝', '燕麦白'], 尺寸: ['S 45cm', 'M 60cm', 'L 80cm'] },
    price: { 'S 45cm': [89, 109, 64], 'M 60cm': [119, 149, 55], 'L 80cm': [169, 209, 20] }, soldOut: ['燕麦白,L 80cm'],
    facts: { 面料: '短毛绒', 填充: '高弹棉', 清洗: '外套可机洗' },
  },
  {
    picture: 'goods/blanket.svg', gallery: ['pets/cat-siamese.svg'],
    name: '双面绒盖毯 软软的', subTitle: '沙发、车里、猫包里都能铺', unit: '条', category: 32, brand: '榆树下', sold: 889,
    specs: { 尺寸: ['60×80cm', '100×120cm'] }, price: { '60×80cm': [35, 45, 130], '100×120cm': [59, 75, 82] },
    facts: { 面料: '法兰绒', 清洗: '30度以下机洗' },
  },
  {
    picture: 'goods/carrier.svg', gallery: ['pets/cat-black.svg'],
    name: '透气外出包 可扩展', subTitle: '三面透气网，看诊出游都安心', unit: '个', category: 33, brand: '蓝榆', sold: 1207,
    labels: ['满199减30'], specs: { 颜色: ['榆蓝', '石墨灰'] }, price: [179, 229, 31],
    facts: { 尺寸: '42×28×30cm', 承重: '8kg', 材质: '牛津布、透气网' },
  },
  {
    picture: 'goods/gps-tag.svg', gallery: ['pets/dog-husky.svg'],
    name: '宠物定位牌 防水长续航', subTitle: '走远了会提醒，充一次用15天', unit: '个', category: 33, brand: '蓝榆', sold: 536,
    labels: ['满199减30'], price: [268, 329, 24], delivery: ['express'], limit: { max: 2, per: 'order' },
    facts: { 重量: '28g', 防水: 'IP67', 续航: '约15天', 质保: '一年' },
  },
  {
    picture: 'goods/nail-clipper.svg', gallery: ['pets/cat-grey.svg'],
    name: '带灯指甲剪 看清血线', subTitle: '附磨甲锉，新手也不怕剪伤', unit: '把', category: 41, brand: '蓝榆', sold: 1744,
    price: [29.9, 39.9, 210], newcomerPrice: 12.9,
    facts: { 材质: '不锈钢刀头', 供电: '纽扣电池（已装）' },
  },
  {
    picture: 'goods/shampoo.svg', gallery: ['pets/dog-retriever.svg'],
    name: '燕麦舒缓香波 温和无泪', subTitle: '氨基酸配方，敏感皮肤也能用', unit: '瓶', category: 41, brand: '蓝榆', sold: 2561,
    specs: { 净含量: ['300ml', '500ml'] }, price: { '300ml': [39.9, 52, 145], '500ml': [58, 76, 102] },
    facts: { 适用: '8周以上犬猫', 酸碱度: '6.5–7.2', 保质期: '36个月' },
  },
  {
    picture: 'goods/vitamins.svg', gallery: ['pets/dog-shiba.svg', 'pets/cat-orange.svg'],
    name: '复合维生素片 犬猫通用', subTitle: '拌粮就吃，毛亮精神好', unit: '瓶', category: 42, brand: '榆小厨', sold: 1420,
    specs: { 规格: ['60片', '180片'] }, price: { '60片': [46, 58, 137], '180片': [118, 149, 49] },
    facts: { 成分: '维生素A、B族、D3、E、牛磺酸', 保质期: '24个月' },
  },
  {
    picture: 'goods/grooming.svg', gallery: ['pets/dog-poodle.svg'],
    name: '门店洗护体验 小型犬猫', subTitle: '洗澡、吹干、修脚毛，到店出示核销码', unit: '次', category: 51, brand: '蓝榆舍门店', sold: 318, kind: 'virtual', delivery: ['virtual'],
    specs: { 毛长: ['短毛', '长毛'] }, price: { 短毛: [88, 128, 999], 长毛: [118, 158, 999] },
    facts: { 时长: '约90分钟', 有效期: '购买后90天', 预约: '请提前一天电话预约' },
  },
  {
    picture: 'goods/bowl.svg',
    name: '老款慢食碗', subTitle: '已停产', unit: '只', category: 31, brand: '蓝榆', sold: 412, onSale: false,
    price: [28, 35, 6], facts: { 材质: '食品级塑料' },
  },
  {
    picture: 'goods/blanket.svg',
    name: '门店自用小毯子 样品', subTitle: '尚未配置配送方式', unit: '条', category: 32, brand: '榆树下', sold: 0, hidden: true, delivery: [],
    price: [9.9, 15, 20], facts: { 面料: '法兰绒' },
  },
]

/**
 * `map` hands over the index that becomes the id. The list is complete, with goods 26, which is
 * off sale, and goods 27, which is hidden, so whoever shows a list has to look at onSale and
 * hidden. It is built once, when the module loads, and its objects are shared by all importers.
 */
export const allGoods: Goods[] = drafts.map(finish)
