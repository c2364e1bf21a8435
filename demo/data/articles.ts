/*
 * Builds the sample articles and the three categories they are filed under. Each entry is written
 * by hand without id or date; the last statement adds both from its position in the list, so the
 * order of the list is what gives an article its number and its age. Articles point to a category
 * by number only.
 */
import { moment } from '../kit'

/**
 * Articles carry just the number, so a changed category_id here must be changed in the list below
 * too; the type there accepts any number.
 */
export const articleCategories = [
  { category_id: 1, name: '喂养' },
  { category_id: 2, name: '健康' },
  { category_id: 3, name: '日常' },
]

interface DemoArticle {
  title: string
  category_id: number
  drawing: string
  /**
   * Left out, it stays absent from the exported article, so readers need to allow for undefined.
   * It may hold a line break.
   */
  summary?: string
  /** Paragraphs; those with "#" in front are headings. */
  text: string[]
}

/** The newest first. */
const written: DemoArticle[] = [
  {
    title: '换粮七天表：肠胃敏感的狗狗也能平稳过渡', category_id: 1, drawing: 'scenes/picnic.svg',
    summary: '新粮从四分之一开始，每两天加一点。\n软便就退回前一天的比例。',
    text: [
      '突然换粮是软便最常见的原因之一。肠道里的菌群需要几天时间适应新的配方，慢一点，反而更快。',
      '#怎么加', '第一、二天新粮占四分之一，第三、四天占一半，第五、六天占四分之三，第七天全部换成新粮。<a href="/addon/shop/pages/goods/detail?goods_id=1">看看成犬粮</a>',
      '#什么时候停一停', '出现软便时退回前一天的比例，多留两天。呕吐、便血或一整天不吃东西，请尽快带它去看医生。',
    ],
  },
  {
    title: '第一次看兽医，怎样让它不那么紧张', category_id: 2, drawing: 'scenes/vet-visit.svg',
    summary: '提前几天把航空箱放在客厅，带上它熟悉的毯子。',
    text: ['陌生的气味和声音会让多数宠物不安，准备工作从出门前几天就可以开始。', '#出门前', '把航空箱敞开放在客厅，里面放几粒零食，让它自己进去。', '#在诊室', '说话轻一点，手放在它身上。疫苗本和最近的饮食记录交给医生。'],
  },
  { title: '猫咪为什么总爱守着窗台', category_id: 3, drawing: 'scenes/window-cat.svg', text: ['窗外的鸟、落叶和行人，是室内猫一天里最好看的节目。', '给窗台加一块防滑垫，并确认纱窗牢固。'] },
  { title: '在家洗澡：水温、顺序和吹干', category_id: 3, drawing: 'scenes/bath-time.svg', summary: '水温三十七度左右，从脚开始。', text: ['先梳开打结的毛，再用温水从脚慢慢淋到背。', '#吹干', '毛巾吸干以后用低温小风，边吹边梳，耳朵里不要进水。'] },
  { title: '秋天跑步，给狗狗留出热身的五分钟', category_id: 3, drawing: 'scenes/park-run.svg', text: ['天气转凉，肌肉也需要时间热起来。', '先牵着走五分钟，再慢慢加快。饭后一小时内不要剧烈运动。'] },
  { title: '一天该喝多少水', category_id: 1, drawing: 'scenes/sofa-nap.svg', text: ['每公斤体重每天大约需要五十毫升水，吃湿粮的可以少一些。', '突然喝得很多或很少，持续两天以上，值得去检查一次。'] },
  { title: '疫苗和驱虫的时间怎么排', category_id: 2, drawing: 'scenes/vet-visit.svg', summary: '幼年按月，成年按年，以医生的安排为准。', text: ['幼犬和幼猫从六到八周开始接种，每隔三到四周一次。', '体外驱虫通常每月一次，体内驱虫每三个月一次。'] },
  { title: '罐头开封以后能放多久', category_id: 1, drawing: 'scenes/picnic.svg', text: ['盖好放进冰箱，两天内吃完。', '喂之前放到室温，气味更香，肠胃也更舒服。'] },
  { title: '老年猫狗的体检，看哪几项', category_id: 2, drawing: 'scenes/sofa-nap.svg', text: ['七岁以后建议每半年检查一次。', '血常规、肾功能、血压和牙齿，是最容易早发现问题的几项。'] },
  { title: '零食不超过一天热量的一成', category_id: 1, drawing: 'scenes/park-run.svg', text: ['训练用的零食切成小粒，数量不变，热量减半。', '当天多吃了零食，正餐就减一点。'] },
  { title: '刷牙从手指开始', category_id: 2, drawing: 'scenes/bath-time.svg', text: ['先让它习惯嘴唇被轻轻掀起，再用纱布包着手指擦牙。', '一周三次就很有用，牙膏请用宠物专用的。'] },
  { title: '独自在家的八小时', category_id: 3, drawing: 'scenes/window-cat.svg', text: ['出门前先散步或玩十五分钟，累了的它更容易睡着。', '留一个会漏零食的玩具，出门和回家都不必太隆重。'] },
]

/**
 * With 12 entries the first gets id 12 and moment(-2), the last id 1 and moment(-57). A new entry
 * on top becomes 13 and leaves the other ids alone; one added further down raises the id of
 * everything above it.
 */
export const articles = written.map((article, index) => ({ ...article, id: written.length - index, create_time: moment(-2 - 5 * index) }))
