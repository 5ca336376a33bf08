import type { BillFields } from './bills.ts'

type Type = BillFields['type']

/** The first row with a matching type and word gives the category. */
const CATEGORIES: readonly [type: Type, category: string, words: RegExp][] = [
  ['income', '工资', /工资|薪|奖金|年终奖|退休金|养老金/],
  ['income', '红包', /红包|礼金|压岁钱/],
  ['income', '兼职', /兼职|稿费|外快|家教/],
  ['income', '投资', /基金|股票|理财|利息/],
  ['expense', '红包', /红包|礼金|压岁钱|随礼|份子/],
  ['expense', '医疗', /药|医|挂号|体检|看病|疫苗|住院|手术|牙(?![膏刷线签])/],
  ['expense', '教育', /书|课|学费|培训|辅导|补习/],
  ['expense', '交通', /打车|滴滴|地铁|公交|轻轨|[车机]票|车费|加油|油费|停车|过路费|充电/],
  ['expense', '居住', /房租|房贷|[水电]费|水电|燃气|暖气|物业/],
  ['expense', '通讯', /话费|流量|宽带/],
  ['expense', '娱乐', /电影|游戏|演出|门票/],
  ['expense', '餐饮', /[饭餐菜吃喝茶酒奶粉面肉鱼虾蛋果瓜粥饼]|排骨|咖啡|外卖|食堂|火锅|烧烤|夜宵|零食|饮料/],
  ['expense', '购物', /买|衣|裤|鞋|超市|网购|快递|日用/],
]

/** Words that contain a character for food, but aren't about food: 给奶奶买毛衣, 有点肉疼 */
const NO_FOOD = /奶奶|奶[瓶器嘴]|肉[疼痛]|[里外上下前后对见]面/g

export const categoryIn = (text: string, type?: Type): string | undefined =>
  CATEGORIES.find(
    ([of, category, words]) =>
      (!type || of === type) && (text.includes(category) || words.test(text.replace(NO_FOOD, ' '))),
  )?.[1]
