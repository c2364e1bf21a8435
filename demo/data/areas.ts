/**
 * Turns a compact tree of names into a flat list of areas linked by `pid`, and looks areas up in
 * it both ways. Ids are computed from the position in the tree, so one walk from an id towards the
 * root yields district, city and province, and names are resolved from the province down.
 */
export interface Area {
  id: number
  pid: number
  name: string
  level: 'province' | 'city' | 'district'
}

/** Province, its number, then its cities with their districts. A city may have none. */
const tree: [string, number, Record<string, string>][] = [
  ['北京市', 11, { 北京市: '东城区 西城区 朝阳区 丰台区 石景山区 海淀区 门头沟区 房山区 通州区 顺义区 昌平区 大兴区' }],
  ['天津市', 12, { 天津市: '和平区 河东区 河西区 南开区 河北区 红桥区 东丽区 西青区 津南区 北辰区 武清区 滨海新区' }],
  ['河北省', 13, {
    石家庄市: '长安区 桥西区 新华区 裕华区 藁城区 鹿泉区',
    唐山市: '路南区 路北区 古冶区 开平区 丰南区',
    秦皇岛市: '海港区 山海关区 北戴河区 抚宁区',
  }],
  ['辽宁省', 21, {
    沈阳市: '和平区 沈河区 大东区 皇姑区 铁西区 浑南区',
    大连市: '中山区 西岗区 沙河口区 甘井子区 旅顺口区 金州区',
  }],
  ['上海市', 31, { 上海市: '黄浦区 徐汇区 长宁区 静安区 普陀区 虹口区 杨浦区 闵行区 宝山区 嘉定区 浦东新区 松江区 青浦区' }],
  ['江苏省', 32, {
    南京市: '玄武区 秦淮区 建邺区 鼓楼区 浦口区 栖霞区 雨花台区 江宁区',
    无锡市: '锡山区 惠山区 滨湖区 梁溪区 新吴区 江阴市 宜兴市',
    苏州市: '虎丘区 吴中区 相城区 姑苏区 吴江区 常熟市 张家港市 昆山市 太仓市',
  }],
  ['浙江省', 33, {
    杭州市: '上城区 拱墅区 西湖区 滨江区 萧山区 余杭区 富阳区 临安区 临平区 钱塘区 桐庐县 淳安县 建德市',
    宁波市: '海曙区 江北区 北仑区 镇海区 鄞州区 奉化区 象山县 宁海县 余姚市 慈溪市',
    温州市: '鹿城区 龙湾区 瓯海区 洞头区 永嘉县 平阳县 瑞安市 乐清市',
    嘉兴市: '南湖区 秀洲区 嘉善县 海盐县 海宁市 平湖市 桐乡市',
    湖州市: '吴兴区 南浔区 德清县 长兴县 安吉县',
    绍兴市: '越城区 柯桥区 上虞区 新昌县 诸暨市 嵊州市',
  }],
  ['福建省', 35, {
    福州市: '鼓楼区 台江区 仓山区 马尾区 晋安区 长乐区',
    厦门市: '思明区 海沧区 湖里区 集美区 同安区 翔安区',
    泉州市: '鲤城区 丰泽区 洛江区 晋江市 石狮市 南安市',
  }],
  ['山东省', 37, {
    济南市: '历下区 市中区 槐荫区 天桥区 历城区 长清区',
    青岛市: '市南区 市北区 黄岛区 崂山区 李沧区 城阳区 即墨区',
    烟台市: '芝罘区 福山区 牟平区 莱山区 蓬莱区',
  }],
  ['河南省', 41, {
    郑州市: '中原区 二七区 金水区 上街区 惠济区 新郑市',
    洛阳市: '老城区 西工区 瀍河回族区 涧西区 洛龙区',
  }],
  ['湖北省', 42, {
    武汉市: '江岸区 江汉区 硚口区 汉阳区 武昌区 青山区 洪山区 江夏区',
    宜昌市: '西陵区 伍家岗区 点军区 猇亭区 夷陵区',
  }],
  ['湖南省', 43, {
    长沙市: '芙蓉区 天心区 岳麓区 开福区 雨花区 望城区 长沙县 浏阳市',
    株洲市: '荷塘区 芦淞区 石峰区 天元区',
  }],
  ['广东省', 44, {
    广州市: '荔湾区 越秀区 海珠区 天河区 白云区 黄埔区 番禺区 花都区 南沙区',
    深圳市: '罗湖区 福田区 南山区 宝安区 龙岗区 盐田区 龙华区 坪山区',
    珠海市: '香洲区 斗门区 金湾区',
    佛山市: '禅城区 南海区 顺德区 三水区 高明区',
    东莞市: '',
    中山市: '',
  }],
  ['重庆市', 50, { 重庆市: '渝中区 江北区 沙坪坝区 九龙坡区 南岸区 北碚区 渝北区 巴南区' }],
  ['四川省', 51, {
    成都市: '锦江区 青羊区 金牛区 武侯区 成华区 龙泉驿区 双流区 郫都区 都江堰市',
    绵阳市: '涪城区 游仙区 安州区 江油市',
  }],
  ['陕西省', 61, {
    西安市: '新城区 碑林区 莲湖区 灞桥区 未央区 雁塔区 长安区',
    咸阳市: '秦都区 杨陵区 渭城区 兴平市',
  }],
]

/**
 * Reordering cities or districts, or inserting one before others, changes the ids that follow.
 */
export const areas: Area[] = tree.flatMap(([province, number, cities]) => {
  const provinceId = number * 10000
  return [
    { id: provinceId, pid: 0, name: province, level: 'province' as const },
    ...Object.entries(cities).flatMap(([city, districts], cityIndex) => {
      // Each city has a block of 100 ids: 浙江省 is 330000, its first city 杭州市 330100, and the sixth
      // district there, 余杭区, 330106. More than 99 districts in a city, or 99 cities in a province,
      // would run into the next block.
      const cityId = provinceId + (cityIndex + 1) * 100
      return [
        { id: cityId, pid: provinceId, name: city, level: 'city' as const },
        ...districts.split(' ').filter(Boolean).map((name, index) => ({ id: cityId + index + 1, pid: cityId, name, level: 'district' as const })),
      ]
    }),
  ]
})

const byId = new Map(areas.map(area => [area.id, area]))

/** Province, city and district that an area lies in, itself included. */
export const areaChain = (id: number) => {
  const chain: Partial<Record<Area['level'], Area>> = {}
  // Climbs from the area to its parents and ends after the province, whose `pid` of 0 belongs to
  // no area. An unknown id gives an empty chain.
  for (let area = byId.get(id); area; area = byId.get(area.pid)) chain[area.level] = area
  return chain
}

export const areaNamed = (province: string, city: string, district = '') => {
  // The parent has to match as well, since names repeat: 长安区 lies in both 石家庄市 and 西安市, and 北京市 is
  // a province and a city. A name that isn't found gives 0.
  const find = (name: string, pid: number) => areas.find(area => area.name === name && area.pid === pid)?.id ?? 0
  const province_id = find(province, 0)
  const city_id = find(city, province_id)
  return { province_id, city_id, district_id: district ? find(district, city_id) : 0 }
}
