/** What an analysis finds; `{pet}` is the pet's name. */
export interface Finding {
  title: string
  /**
   * Need not contain `{pet}`: the one for skin doesn't, so filling in the name must cope with a
   * text that has no placeholder.
   */
  summary: string
  /**
   * Absent where there is no state of health to judge, as for breed and mood; a reader has to
   * handle that as a fourth case.
   */
  verdict?: 'healthy' | 'warning' | 'abnormal'
  /**
   * Pairs in an array rather than an object, so the order written is the order kept and a label
   * could occur twice.
   */
  findings: [label: string, value: string][]
  /**
   * `body` is a single string with line breaks and light Markdown: a lead line, a blank line, then
   * a numbered or dashed list, and sometimes a quote.
   */
  guidance?: { title: string, body: string }
  suggestions: string[]
  /**
   * A source without `url` has a title and nothing to open, like the second one for skin.
   */
  sources?: { title: string, url?: string }[]
  /**
   * Left out means no. Among the reports below it goes with the one `abnormal` verdict.
   */
  needs_offline_vet?: boolean
  disclaimer?: string
}

/**
 * Goes into the reports through the shorthand `disclaimer,`. Skin and breed give their own text
 * instead, so an edit here doesn't reach them. It must stay above `findings`, which reads it while
 * the module loads.
 */
const disclaimer = 'AI 结果仅供养宠观察参考，不能替代专业兽医的诊断和治疗。'

/** By the server's name of the analysis. Those that aren't here have no report. */
export const findings: Record<string, Finding | undefined> = {
  eye: {
    title: '眼睛识别报告', verdict: 'healthy', disclaimer,
    summary: '{pet}的眼睛清亮，眼周干净，照片里没有看到需要担心的变化。',
    findings: [['眼白', '颜色正常，没有明显血丝'], ['分泌物', '少量透明泪痕'], ['眼睑', '没有红肿']],
    suggestions: ['每周用温水浸湿的棉片，从眼角向外轻轻擦一次。', '经常用爪子揉眼睛或流泪变多时，再拍一张对比。'],
  },
  ear: {
    title: '耳道识别报告', verdict: 'warning', disclaimer,
    summary: '{pet}的耳道里有一些深褐色的耳垢，边缘轻微发红，需要留意几天。',
    findings: [['耳垢', '深褐色，量偏多'], ['耳道皮肤', '边缘轻微发红'], ['异物', '未见']],
    guidance: {
      title: '在家这样护理',
      body: '清洁频率：每三天一次，连续两周\n\n1. 滴入宠物专用洗耳液，轻揉耳根半分钟\n2. 让它自己甩头\n3. 用棉片擦掉甩出来的脏东西\n\n> 不要用棉签往里掏，会把耳垢推得更深。',
    },
    suggestions: ['三天后再拍一张，看看红的范围有没有变大。', '出现异味、频繁甩头或一碰就躲时，请去医院检查。'],
    sources: [{ title: '犬猫耳道日常清洁指南', url: 'https://example.com/ear' }],
  },
  skin: {
    title: '皮肤识别报告', verdict: 'abnormal', needs_offline_vet: true,
    disclaimer: '皮肤破损并有渗出，可能正在感染。请今天就带它去线下宠物医院，路上防止抓挠和舔咬。',
    summary: '照片里有一处约硬币大小的破损，表面湿润并有渗出，周围红肿。',
    findings: [['破损', '约 2 厘米，边界清楚'], ['渗出', '淡黄色液体'], ['周围皮肤', '红肿，毛发脱落']],
    guidance: {
      title: '去医院之前',
      body: '先做的事：戴上伊丽莎白圈，不让它舔咬\n\n- 不要涂人用药膏，也不要撒药粉\n- 不要剪掉结痂\n- 记下从哪天开始、最近换过什么粮和浴液',
    },
    suggestions: ['今天内就诊，并带上这份报告里的照片。', '家里有其他宠物的，先分开。'],
    sources: [{ title: '犬急性湿性皮炎的早期处理', url: 'https://example.com/skin' }, { title: '皮肤病就诊前的准备' }],
  },
  oral: {
    title: '口腔识别报告', verdict: 'warning', disclaimer,
    summary: '{pet}的后牙上有一层牙结石，牙龈边缘略红。',
    findings: [['牙结石', '上颌后牙，轻度'], ['牙龈', '边缘略红'], ['口腔黏膜', '颜色正常']],
    suggestions: ['每天刷牙一次，从外侧后牙开始。', '三个月内预约一次口腔检查。'],
  },
  breed: {
    title: '品种识别报告', disclaimer: '品种由照片推测，不能作为血统证明。',
    summary: '从头型、耳朵和毛色来看，{pet}最像下面的品种。',
    findings: [['最接近', '柯基犬，92%'], ['其次', '柴犬，5%']],
    suggestions: ['腿短身长的狗不宜经常跳上跳下，家里可以放一个小台阶。'],
  },
  image_emotion: {
    title: '情绪识别报告', disclaimer,
    summary: '{pet}看起来很放松，对周围有兴趣。',
    findings: [['情绪', '放松'], ['耳朵', '自然竖起'], ['眼神', '柔和']],
    suggestions: ['现在很适合玩一会儿寻物游戏。'],
  },
  video: {
    title: '行为识别报告', verdict: 'healthy', disclaimer,
    summary: '视频里{pet}步态平稳，转弯和加速都很自然。',
    findings: [['步态', '四肢受力均匀'], ['精神', '活跃'], ['异常动作', '未见']],
    suggestions: ['运动后先休息十分钟再喂食。'],
  },
  health_check: {
    title: '健康测评报告', verdict: 'healthy', disclaimer,
    summary: '按你的回答，{pet}最近吃得好、睡得好，整体状态不错。',
    findings: [['食欲', '正常'], ['精神', '活跃'], ['排便', '成形']],
    guidance: { title: '接下来一个月', body: '体重：每周称一次，变化超过一成要留意\n\n- 按时体外驱虫\n- 天热时多放一碗水' },
    suggestions: ['一个月后再测一次，看看变化。'],
  },
}

/** What a sound tells; it has no report. */
export const soundResult = {
  analysis_result: '{pet}的叫声短而高，间隔均匀，更像是在叫你陪它玩，没有听出疼痛或害怕。',
  structured_result: { emotion: '期待', sound_type: '短促高音' },
}

/**
 * Option ids are derived from the question's id: the third option of question 2 gets 2 × 10 + 2 +
 * 1 = 23. They stay unique for up to ten options per question, since an eleventh of question 1
 * would be 21, the first of question 2.
 */
const question = (id: number, question: string, ...options: string[]) =>
  ({ id, question, options: options.map((text, index) => ({ option_id: id * 10 + index + 1, text })) })

/**
 * The first argument decides the option ids as well, so renumbering a question changes the ids of
 * its answers: question 4 owns 41 to 44. Moving a line without renumbering it changes none.
 */
export const healthQuestions = [
  question(1, '最近一周，它吃饭怎么样？', '和平时一样', '比平时少', '比平时多', '几乎不吃'),
  question(2, '精神和活动呢？', '活跃，愿意玩', '比平时安静', '总是躺着，叫它也不理'),
  question(3, '喝水和小便有变化吗？', '没有变化', '明显变多', '明显变少'),
  question(4, '排便是什么样子？', '成形', '偏软', '腹泻或带血', '两天以上没有排便'),
  question(5, '有没有反复抓挠或舔同一个地方？', '没有', '偶尔', '经常，已经掉毛或破皮'),
  question(6, '上一次驱虫是什么时候？', '一个月以内', '一到三个月', '更久，或者不记得了'),
]
