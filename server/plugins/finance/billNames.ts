/** What a bill is called: short, without manners, days and sighs. */

/** Behind a number, or before a thing that was bought. */
export const THING = '[杯份个张本斤件双盒瓶束只条包碗顿台些袋箱把块点]'

const LONGEST_TITLE = 20
const EDGES = /^[：:~\s-]+|[：:~\s-]+$/g
const BEFORE_TITLE =
  /^(?:把|的|在(?=..)|[吃喝买点]的(?=..)|我们?(?![妈爸爷奶姥哥姐弟妹叔姑舅姨家老儿女孙])|刚[才刚]?|又|就|还有?(?:一?[双条件个本瓶盒袋箱](?!子))?|也|光是?|这个?月|早上|上午|中午|下午|傍晚|晚上|支出|收入|消费|花销|开销|另外|然后|再?加上|和(?=.{1,4}$)|是|[：:\s])+/
const AFTER_TITLE =
  /(?:(?<![买送鲜束米])花|[花用付吃喝卖赚挣收]了我?|一共|总共|合计|共计|加起来|刚[刚才]?|我?(?:也|都|已经)*[买取][好完到]?了|(?<=..)[交付续修换办][好完罢掉]了?|(?:发下来|到账|到手)了?|刚[发交付缴充]|[发交付缴到充转扣出得][了过]|AA(?:下来|制)?|[一每]人|自己[掏付出]了?|自付|实付|退(?:回来?)?了?|了|是|的|才|就|又|光|\s)+$/
const BOUGHT = new RegExp(
  `^(?!.*[给帮替](?!我|.{1,5}[买交]了)).*?(买|点|交|付|充|冲|缴|发|花|吃|喝|取|领|收到|给我[发转打])了(?:一?${THING}(?!子)|[\\d一二两三四五六七八九十半]+${THING})?(.+)$`,
)

const ONLY_COUNT = new RegExp(`^[\\d一二两三四五六七八九十半几]+${THING}$`)

/** 去超市买了点零食: what was bought, not the way there. */
export function nameIn(words: string): string {
  const trim = (name: string) => name.replace(EDGES, '').replace(BEFORE_TITLE, '').replace(AFTER_TITLE, '').trim()
  // 闺女给了我 1000 块
  const whole = trim(words.replace(/^.*[：:](?=.)/, '')).replace(/给了?我(?:[打转发]了?)?$/, '给的')
  const [, verb = '', thing = ''] = BOUGHT.exec(whole) ?? []
  const name = thing.length > 1 ? trim(thing) : verb + thing
  // 买了两斤
  return ONLY_COUNT.test(name || whole) ? '' : (name || whole).slice(0, LONGEST_TITLE)
}

/** What it was for, as it stands before the sum and behind it: 打车花了 32 块 · 买了个 59 元的插座 */
export function namesIn(words: string, sum: string): [before: string, behind: string] {
  const at = words.indexOf(sum)
  const before = words.slice(0, at)
  const behind = words.slice(at + sum.length).replace(EDGES, '')
  if (behind.startsWith('的')) return [nameIn(behind), '']
  // "给妈妈发了 200 元红包", but what follows "吃饭花了 200 元" is a sigh.
  const isOpen = /(?:[买点交付充缴发转寄打垫]了|收到|[发转包])[^，]{0,2}$/.test(before)
  return isOpen ? [nameIn(before + behind), ''] : [nameIn(before), nameIn(behind)]
}
