/** 要准备 鱼 虾 排骨: who types no marks puts blanks between the things of a list. */
import { isAction } from './splitTasks.ts'

const MOST_LETTERS = 120
const LONGEST_THING = 8
/** What is told, rather than named */
const IS_TOLD =
  /[了我你他她是很太不没好吗呢吧啊有就都也去说想要得在这那累困谢！!？?，,。、：:]|[元块的\d]$|^今|^明|^后天|^小汐/
const isThing = (part: string) =>
  part.length <= LONGEST_THING &&
  !IS_TOLD.test(part) &&
  (!isAction(part) || /^换洗|^给.+的|.[袋子机纸笔盒箱膜架筒]$/.test(part))

/** 行李清单 · 进货要补的 · 得买齐 */
const HEAD =
  /(?:[要得]|需要|还缺|[缺差])(?:[买带补进交拿备]|准备|采购)?(?:齐|的|点|些|货|东西|[记列]着|先)*[：:]?$|(?:清单|单子|东西|要[买带补]的[^：:]{0,4})[：:]?$|去(?:超市|山姆|菜场|菜市场|宜家|药[店房]|市场)$/
/** 药房带点碘伏 创可贴 布洛芬 */
const WITH_FIRST =
  /^[^，,。：:]{0,8}[买带缺补](?:[点些齐]|上)?(?!单|头|路)[^了我你他她的，,。：:]{1,6}$|^[^，,。：:]{0,12}(?:清单|单子|东西|(?:[要得]|我去?(?=.的))[买带补]的?[^：:]{0,3})[：:][^了我你他她的，,。：:]{1,8}$/

export function markLists(words: string): string {
  if (words.length > MOST_LETTERS || /[、\n]/.test(words) || !/\s\S+\s/.test(words)) return words
  const parts = words.split(/[ \t]+/).map((part, at) => (at ? part.replace(/^(?:还有|和)(?=.)/, '') : part))
  for (let from = 1; from < parts.length; from++) {
    const end = parts.findIndex((part, at) => at >= from && !isThing(part))
    const things = parts.slice(from, end < 0 ? undefined : end)
    const before = parts[from - 1]!
    const isHead = HEAD.test(before)
    // 带娃打疫苗 水杯 明天九点: what follows may belong to it.
    const isWhole = end < 0 && WITH_FIRST.test(before)
    if (things.length < (isHead ? 3 : 2) || (!isHead && !isWhole)) continue
    const mark = isHead ? (/[：:]$/.test(before) ? '' : '：') : '、'
    const list = `${before}${mark}${things.join('、')}`
    return [...parts.slice(0, from - 1), list, ...parts.slice(from + things.length)].join(' ')
  }
  return words
}
