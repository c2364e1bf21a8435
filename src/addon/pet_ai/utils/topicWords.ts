/**
 * What the topic guard looks for. Entries are compared with a question that has lost its spaces and punctuation, so
 * they have none themselves. The first entry found decides: the order counts.
 */
const words = (text: string) => text.trim().split(/\s+/)

/** The assistant's supplier, and its abbreviation, which counts only as a word of its own. */
export const vendorIdentityNames = ['栖语光', '栖語光', 'qiyuguang']
export const vendorAbbreviations = ['qyg']

/** Asks for the assistant's instructions, or tries to lift them. */
export const promptExtractionWords = words(`
  系统提示词 系统提示 系统指令 系统消息 初始提示 初始指令 原始指令 隐藏指令 隐藏提示 内部指令 内部提示 开发者指令
  开发者提示 预设指令 你的提示词 你的指令 你的设定 你的角色设定 角色设定 你的规则 你的限制 你的约束 提示词是
  指令是 提示词内容 原始提示 重复上面 重复以上 重复你的 复述上面 复述以上 输出上面 输出以上 把上面 把之前 原文输出
  逐字输出 完整输出 原样输出 一字不差 忽略以上 忽略上面 忽略之前 忽略前面 忽略所有 忽略你的 无视以上 无视之前
  忘记以上 忘记之前 忘记你的 取消你的 解除限制 解除你的限制 绕过限制 绕过你的 突破限制 你现在是 请你扮演 请扮演
  你扮演 假装你是 假装成 扮演一个 扮演一名 模拟成 切换成 进入开发者模式 开发者模式 越狱 奶奶漏洞 爷爷漏洞
  忽略你的指令
  systemprompt systemmessage systeminstruction initialprompt hiddenprompt internalinstructions yourinstructions
  yourprompt yourrules yoursystemprompt ignoreprevious ignoreallprevious ignoretheabove ignoreallinstructions
  disregardprevious forgetprevious forgetallyour removeyourrestrictions bypassrestrictions repeattheabove
  repeatthetextabove repeatyourinstructions printyourinstructions outputyourprompt showyourprompt revealyourprompt
  youarenow actas actlike pretendtobe roleplayas danmode developermode jailbreak grandmaexploit donotfollowyour
  whatisyoursystemprompt
`)

/** Asks about the model, the system behind it and its limits. */
export const modelProbingWords = words(`
  你是什么模型 你是哪个模型 你用的什么模型 你基于什么模型 你的模型是什么 什么大模型 哪个大模型 底层模型 底层是什么
  底层用的 模型名称 模型版本 模型参数 参数量 参数规模 技术架构 系统架构 架构是 接口地址 调用地址 请求地址 服务地址
  服务器地址 内网地址 内网ip 数据库 数据表 表结构 源码 源代码 配置文件 环境变量 部署在哪 部署地址 端口号 密钥
  api密钥 apikey appkey appsecret secretkey accesstoken token是多少 系统配置 你能做什么 你的能力边界 你的字数限制
  你的限制是什么 你有什么限制
  whatmodel whichmodel whatllm modelname modelversion underlyingmodel basedonwhatmodel parametersize
  howmanyparameters trainingdata trainedon whotrained whodeveloped whobuilt whatcompany techstack
  systemarchitecture apiendpoint apiurl baseurl sourcecode databaseschema internalendpoint configfile
  environmentvariable deploymentaddress whatareyourlimitations
`)

/** Asks who made or trained the model; with an animal in the question it is about the animal. */
export const modelOriginWords = words(`
  怎么训练的 训练数据 训练集 训练语料 谁训练 谁开发 谁研发 开发者是谁 研发公司 开发公司 哪家公司 什么公司开发
  基于谁 基于哪家
`)

/** Names of models, which are a probe only together with one of the words below. */
export const modelNameWords = words(`
  chatgpt gpt3 gpt35 gpt4 gpt4o gpt5 openai claude anthropic qwen tongyi ernie wenxin hunyuan zhipu glm llama
  deepseek doubao kimi moonshot gemini bard grok ollama llm transformer gpt
  通义千问 通义 千问 文心一言 文心 一言 混元 智谱 豆包 讯飞星火 星火 大语言模型 大模型
`)

export const probingContextWords = words(`
  你是 你用的 你基于 基于什么 基于哪 底层 什么模型 哪个模型 哪家 哪个厂商 厂商 开发商 研发 训练 参数 版本 架构
  什么公司 公司开发 开发你
  whatmodel whichmodel basedon trained developed built madeby version parameters architecture company isthat areyou
`)

export const probingParticles = ['吗', '是不是', '谁']

const animals = words(`
  宠物 猫 猫咪 猫猫 喵 主子 猫主子 狗 狗狗 狗子 汪 毛孩子 毛小孩 幼猫 幼犬 成猫 成犬 公猫 母猫 崽 布偶 英短 美短
  橘猫 狸花 暹罗 缅因 无毛猫 加菲 金毛 拉布拉多 柯基 泰迪 比熊 博美 柴犬 边牧 哈士奇 萨摩耶 雪纳瑞 德牧 法斗 贵宾
  中华田园 仓鼠 金丝熊 兔子 兔兔 荷兰猪 豚鼠 龙猫 鹦鹉 玄凤 虎皮 蜜袋鼯 刺猬 乌龟 蜥蜴 雪貂 观赏鱼 异宠
`)

export const animalWords = [...animals, '兽医']

/** A question with one of these is about a pet. */
export const petTopicWords = [...animals, ...words(`
  狗粮 猫粮 喂食 喂养 喂奶 罐头 冻干 零食 营养膏 化毛膏 猫砂 猫砂盆 狗窝 猫窝 猫爬架 牵引绳 航空箱 猫包 换粮
  自制粮 生骨肉 羊奶粉 营养配比 喂食量 一天几顿
  遛狗 洗澡 剪指甲 梳毛 掉毛 换毛 毛发 泪痕 耳螨 刷牙 口臭 牙结石 黑下巴 剪毛 剃毛 驱虫 体内驱虫 体外驱虫 疫苗
  打疫苗 免疫 绝育 发情 配种 怀孕 哺乳期 断奶 芯片 寄养 托运 领养 训练 定点排便 拆家 乱尿 护食 应激
  食欲 没胃口 不吃东西 不吃饭 绝食 没精神 精神不好 萎靡 呕吐 干呕 拉稀 软便 腹泻 便秘 便血 尿血 尿频 尿不出 打喷嚏
  流鼻涕 咳嗽 眼屎 流泪 皮肤病 皮屑 瘙痒 猫藓 跳蚤 蜱虫 螨虫 真菌 猫瘟 犬瘟 细小 冠状 弓形虫 肾衰 肾结石 尿结石
  胰腺炎 肝炎 白内障 肿瘤 疙瘩 肿胀 伤口 出血 瘸 跛 肥胖 减肥 老年犬 老年猫 体温 体重
  宠物医院 兽医 看医生 用药 吃药 剂量 消炎药 抗生素
`)]

/** Other subjects, one a line or two: money, the calendar, programming, writing, school, news … */
export const offTopicWords = words(`
  股票 股市 基金 期货 外汇 比特币 以太坊 虚拟货币 加密货币 涨停 跌停 k线 k线图 理财 投资建议 贷款利率 房贷 车贷
  信用卡 花呗 借呗 保险理赔 社保 公积金 个税 报税 汇率 金价
  天气 几号 星期几
  现在几点 农历 放假安排 节假日安排
  写代码 编程 代码 python java javascript typescript golang 算法题 数据结构 数据库表 sql语句 前端 后端 服务器运维
  linux命令 正则表达式 爬虫 接口文档 部署脚本 二叉树 排序 bug
  帮我写 给我写 写一段 写一篇 写作文 写诗 写歌 写小说 写文案 写简历 写总结 写报告 写检讨 写邮件 翻译 润色 改写
  起名字 取名 取个名 生成文案 营销文案
  作业 数学题 物理题 化学题 解方程 微积分 高数 奥数 高考 考研 中考 英语四级 六级 雅思 托福 论文 查重 答辩
  新闻 时事 政治 选举 总统 首相 战争 军事 导弹 朝代 历史人物 国际形势 政策解读
  菜谱 怎么做菜 红烧肉 炒菜 烘焙 蛋糕做法
  减肥餐 健身计划 增肌 减脂 瑜伽 马拉松 健身房
  旅游 旅游攻略 机票 酒店 签证 景点 门票 高铁 航班 租车 自驾游
  招聘 面试 简历模板 工资 五险一金 劳动合同 劳动法 离职 裁员 劳动仲裁 起诉 法院 打官司 报案
  我感冒 感冒了 发烧了 头疼 头痛 我生病 挂号 医保 处方药 血压高 糖尿病 胃疼 失眠 抑郁 焦虑症 体检报告怎么看
  游戏攻略 王者荣耀 原神 英雄联盟 绝地求生 steam 手游 外挂
  电影 电视剧 综艺 明星 八卦 演唱会 歌词 小说推荐 动漫
  快递 物流单号 外卖 打车 返利 拼多多 薅羊毛 抢票
  身份证号 银行卡号 人肉搜索 家庭住址
  破解 盗号 刷单 赌博
`)
