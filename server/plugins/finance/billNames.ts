/** What a bill is called: short, without manners, days and sighs. */

/** Behind a number, or before a thing that was bought. */
export const THING = '[杯份个张本斤件双盒瓶束只条包碗顿台些袋箱把块点支根头罐桶串盆捆]'

const LONGEST_TITLE = 20
const EDGES = /^[：:~\s-]+|[：:~\s-]+$/g
const BEFORE_TITLE =
  /^(?:把|的|在(?=..)|[吃喝买点]的(?=..)|我们?(?![妈爸爷奶姥哥姐弟妹叔姑舅姨家老儿女孙])|刚[才刚]?|哦|噢|对了|又|就|还有?(?:一?[双条件个本瓶盒袋箱](?!子))?|也|光是?|这个?月|早上|上午|中午|下午|傍晚|晚上|支出|收入|微信(?:支付?)?|支付宝|现金|消费|花销|开销|另外|然后|再?加上|和(?=.{1,4}$)|是|[：:\s])+/
const AFTER_TITLE =
  /(?:(?<![买送鲜束米])花|[花用付吃喝卖赚挣收]了我?|一共|总共|合计|共计|加起来|刚[刚才]?|我?(?:也|都|已经)*[买取][好完到]?了|(?<=..)[交付续修换办][好完罢掉]了?|(?<=..)垫[了付过]+|(?<=..)涨了|(?<=..)结了?|(?:发下来|到账|到手)了?|刚[发交付缴充]|[发交付缴到充转扣出得][了过]|AA(?:下来|制)?|[一每]人|自己[掏付出]了?|自付|实付|退(?:回来?)?了?|了|是|的|才|就|又|光|\s)+$/
const BOUGHT = new RegExp(
  `^(?!.*[给帮替](?!我|.{1,5}[买交]了)).*?(买|点|交|付|充|冲|缴|发|花|吃|喝|取|领|收到|给我[发转打])了(?:一?${THING}(?!子)|[\\d一二两三四五六七八九十半]+${THING})?(.+)$`,
)

const ONLY_COUNT = new RegExp(`^(?:我们)?[\\d一二两三四五六七八九十半几]+(?:${THING}|[节堂次趟单笔]|个?人)$`)

/** 去超市买了点零食: what was bought, not the way there. */
export function nameIn(words: string): string {
  const trim = (name: string) => name.replace(EDGES, '').replace(BEFORE_TITLE, '').replace(AFTER_TITLE, '').trim()
  // 闺女给了我 1000 块
  const whole = trim(words.replace(/^.*[：:](?=.)/, '')).replace(/给了?我(?:[打转发]了?)?$/, '给的')
  const [, verb = '', thing = ''] = BOUGHT.exec(whole) ?? []
  const name = thing.length > 1 ? trim(thing) : verb + thing
  // 买了两斤
  return ONLY_COUNT.test(name || whole) || /^(?:微信|支付宝|现金|刷卡)支?$/.test(whole)
    ? ''
    : (name || whole).slice(0, LONGEST_TITLE)
}

/** What it was for, as it stands before the sum and behind it: 打车花了 32 块 · 买了个 59 元的插座 */
export function namesIn(words: string, sum: string): [before: string, behind: string] {
  const at = words.indexOf(sum)
  const before = words.slice(0, at)
  const behind = words.slice(at + sum.length).replace(EDGES, '')
  // 闺女给我转了 500 块钱让我买衣服
  if (/^(?:钱|块钱)?[，,]?(?:让|叫|说|给我爸|给我妈)/.test(behind)) return [nameIn(before), '']
  if (behind.startsWith('的')) {
    const name = nameIn(behind)
    // 加了六百五的油
    return [name.length === 1 ? `${/([加买充])了?$/.exec(before)?.[1] ?? ''}${name}` : name, '']
  }
  // "给妈妈发了 200 元红包", but what follows "吃饭花了 200 元" is a sigh.
  const isOpen = /(?:[买点交付充缴发转寄打垫]了|收到|[发转包])[^，]{0,2}$/.test(before)
  return isOpen ? [nameIn(before + behind), ''] : [nameIn(before), nameIn(behind)]
}

const NUMBER = '[\\d一二两三四五六七八九十百半几]'
const UNIT = `(?:${THING}|公斤)`
/** 买了支笔, but 买了支架 and 买了盒饭 */
const AFTER_VERB =
  /^(?:个(?=[^人体性][^])|支(?![架付票])|本|双(?!肩)|条(?![纹码])|瓶(?!盖)|盒(?![饭子装])|箱(?![子包])|袋(?!子)|件|张|根|斤|杯(?!子)|碗|份(?!子)|包(?![子包装裹])|串(?!串)|罐(?!头)|桶(?!装))(?=.)/
/** What people put between two things that they have bought. */
const BEFORE =
  /^(?:的|了|哦|噢|对了|刚?[交付缴]完(?=..)|[刨除扣减][掉去开]|[一总]共|先(?=..)|人的|月(?=..[费租])|块?钱的|块钱|元钱?|块(?=..)|还有|另外|以及|嗯|再?加了?个?(?=[^油班])|(?:还|又|再|也)(?=[买给加])|[一二两三四五六七八九十]+[百千万][一二三四五六七八九十百千]*(?=..)|[，,、\s])+/
const BEHIND =
  /(?:块钱|大概|大约|差不多|[，,]?(?:一共|总共)|元|[，,][支头只斤条瓶罐箱袋桶盒个人]|另外|(?<=..)个人|(?<=..)(?:[吃喝]?了|又?去掉?|(?<![到支])付|补缴|[随充缴结跟和两加]|(?<!公)交|(?<=[建钱款费饭])垫|(?<!外)卖|下单|原价|标价|吊牌价?)|[，,]实|(?<=..)也?是|(?<=..)收入|(?<=..)送|[，,、\s])+$/
const ON_THE_WAY = new RegExp(`^(?:去|在|到|上)[^买，]{1,8}买了?(?:${NUMBER}*${UNIT})?(?=..)`)
const BETWEEN = new RegExp(`^([买卖送])了?(?:${NUMBER}+${UNIT}|[支双头根单])(?![肩架付])(?=.)`)

/** 请了四个人摘棉花 · 俩西瓜 · 两个人干活 */
const HIRED = new RegExp(
  `^(?:(?:[请雇叫喊找]了?(?:${NUMBER}*个?(?:人|小?工|师傅|阿姨)))|(?:${NUMBER}*个)?人(?=[干做帮摘挖搬装种收割砌打修刷])|[俩仨])(?=..)`,
)

const SAYS_NOTHING =
  /^(?:[啊哦嗯]对|[买卖花付收跑进挣赚]?了?|支出|收入|[\d一二两三四五六七八九十]+个?.?|.?个人|[今昨][天日儿]|[早晚]上|[上中下]午)$/
const COUNTED = new RegExp(`^${NUMBER}+${UNIT}(?=..)`)
/** 47单 386块: a day on the road */
export const ORDERS =
  /^(?:今[天日儿]|昨[天日儿]|[上下]午|中午|晚上|一共|总共|[跑送拉接]了?|[，,\s])*[\d一二三四五六七八九十]+个?单(?![\d元位据子价间])/
/** 香梨发走42箱: without the number the rest says nothing. */
const SENT_OFF = new RegExp(`(?<=..)(?:发走|发出|拉走|提了?|拿了?|[发出走])?了?${UNIT}[^，]?$`)

/** 疫苗进货 3200，算诊所的: so it is found by that, too. */
const WHOSE =
  /[，,\s](?:这笔)?(?:算|记|走|归)(?:在|到)?(?!我|今|昨|前|一|在|了)([一-龥]{2,4}?)(?:的账?|账?上|头上)[。！!]*$/

export function tidy(learnt: string, text: string): string {
  const [said = '', whose = ''] = WHOSE.exec(text) ?? []
  const name = tidyName(learnt, text.slice(0, text.length - said.length))
  return whose && name && !name.includes(whose) ? `${whose}${name}` : name
}

/** What was learnt to be the name, without what stood around the sum or before the thing: 块钱 · 支笔 · 卖头肥猪 */
function tidyName(learnt: string, text: string): string {
  const name = learnt
    .replace(HIRED, '')
    .replace(BEFORE, '')
    .replace(BEHIND, '')
    .replace(ON_THE_WAY, '')
    .replace(COUNTED, '')
    .replace(BETWEEN, '$1')
    .replace(/垫$/, (last) => (/垫(?:了|付|的)/.test(text) ? '' : last))
    .replace(/^([羊牛猪鸡鸭鹅鱼茶菜瓜米枣桃梨])卖$/, '卖$1')
  if (ORDERS.test(text)) return '跑单'
  if (/[跑送]了?[^，,]{0,4}外卖/.test(text)) return '跑外卖'
  if (text.includes(`${name}单`)) return name.replace(/(?<=..)下$/, '')
  if (SAYS_NOTHING.test(name)) return ''
  if (!text.includes(name) && new RegExp(`\\d${name.slice(-1)}`).test(text)) return name.replace(SENT_OFF, '')
  const before = text[text.indexOf(name) - 1] ?? ''
  if (new RegExp(NUMBER).test(before)) return name.replace(new RegExp(`^${UNIT}(?=.)`), '')
  return before === '了' ? name.replace(AFTER_VERB, '') : name
}
