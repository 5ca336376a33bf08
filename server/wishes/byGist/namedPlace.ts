/** Where something is to be written, if that is named: 这事儿写日记里吧 · 先放在笔记里 · 记在宝宝的开销里就好 */
const PUT = String.raw`(?:[写记放存加列添归录收塞留算][一下点上]?(?:进|到|在|入|成|个|笔)|入个?|放|[写记存加列](?=[^，,。]{1,8}(?:里|上|中)))`
const PLACES: readonly [RegExp, string][] = [
  [/日记/, 'diary'],
  [/笔记|随记|备忘|便签|便笺/, 'keep'],
  [/账|开销|支出|花销|收入/, 'bill'],
  [/待办|日程/, 'todo'],
]
const NAMED = new RegExp(
  String.raw`${PUT}[^，,。]{0,8}(日记|笔记|随记|备忘录?|便[签笺]|账|开销|支出|花销|收入|待办|日程)[^，,。了过没]{0,4}(?:$|[：:])`,
)
/** 每天写进日记 is a habit, 写在日记里了吗 a question. */
const OTHERWISE = /每[天晚周]|天天|坚持|习惯|[吗么没哪谁]|什么|怎么|能不能|多少/

const MONEY =
  /^(?:把|那|你|就|先)*[这那](?:[一两三几些]*笔|些?(?=[钱账开支收费]))(?:钱|账|开销|支出|收入|费用?)?(?:你|也|都|就|先|帮我?|给我?|替我?)*记(?:一下|上|着|下来?|进去)?[吧啊哈呗]*$/

export function namedPlace(clauses: readonly string[]): string | undefined {
  // 十二节课一千六，…，这钱帮我记一下
  if (clauses.some((each) => MONEY.test(each))) return 'bill'
  const named = clauses.flatMap((each) => (OTHERWISE.test(each) ? [] : (NAMED.exec(each.trim())?.[1] ?? []))).at(-1)
  return named && PLACES.find(([place]) => place.test(named))?.[1]
}
