/** 记住我对花生过敏 · 老孙电话 13804001234，存一下 · 这周菜单帮我记一下，周一牛腩: who asks to keep something gets it kept. */
import { asksSomething } from '../assistant/answerTo.ts'
import { readDebt } from '../tools/debtTools.ts'
import { writeJotting } from '../tools/diaryTools.ts'
import { remember } from '../tools/memoryTools.ts'
import { recall } from '../tools/recallTools.ts'
import { asMeant } from './listenTo.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readTasks } from './readTasks.ts'
import { readWhen } from './readWhen.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * The last two wishes of `keepWishes` refer to these questions by `after`, so that the next
 * message is kept as the answer. Use the constants wherever the questions are asked.
 */
export const ASK_MEMORY = '要我记住什么？一句话告诉我就好。'
export const ASK_JOTTING = '想记点什么？'

const MARK = '[：:，,。；;！!\\s]'
/** 刚才说的那个 · 这件事 */
const THAT = '(?:刚才?|让你记的|东西|我?说过?的|上面的?|[这那](?:个|些|[条句段]?话|[条段句]|件?事)?)'
/**
 * Also matches the empty string, which is how a bare 记一下 gets into the same branch of `keep` as
 * 记一下这件事.
 */
export const IS_THAT = new RegExp(`^(?:[嗯好行对]+的?)?${THAT}*的?话?$`)
const SO_THAT = '免得|省得|不然|我?怕'
/**
 * A lookahead, so the mark or the reason behind the request isn't consumed and `readKeeping` still
 * finds it in the rest.
 */
const END = `(?=${MARK}|$|${SO_THAT}|留[个作]?纪念|给[^，,。]{1,8}看|以后|将来)`
const AT_END = `(?=${MARK}|$)`
/**
 * The lookarounds keep out words that only look like a request: 备忘录 and 日记 are things, and 记到日程里
 * is meant for the schedule.
 */
const TO_KEEP = [
  '备忘(?!录)|记录|保存|存起来',
  `(?<!日|随|笔)[记存](?:点(?=东西|事)|住|好|上(?![次个周月])|着点?|(?=[：:])|一?下|一[笔条个句段首]|个(?:电话|号码?|事儿?|灵感|想法|点子|念头)${AT_END}|[到进在](?!待办|日程|日历|行程|清单|账|日记)[^，,。]{1,8}[里中]${AT_END}|到${AT_END})`,
  `[摘抄](?:录|抄|下来?|一[下段句])+|记(?:低|牢|清楚?|记)|写(?:下来?|低)它?(?=${MARK}|$|${SO_THAT})`,
  // 先放你那儿 · 留个底
  `收(?:好|着|下|起来|藏(?=一?下|${MARK}|$))|[放存留搁寄记丢扔](?:在?[你您](?:这|那|手)[里儿边头上]*|这[里儿])|留(?:着|个底|一?下)${AT_END}|(?<=这[个些段句话事]{0,2}(?:我|想|要|得|也|都|帮|给|替)*)留下来?${END}`,
]
/**
 * The lookahead lists the first characters of the alternatives in `TO_KEEP`. A new verb there is
 * never reached unless its first character is added here.
 */
const ASKS = `${POLITE}(?:一定|永远|长期|也|先|随手)*(?=[备记保存收放留搁寄写摘抄丢扔])((?:${TO_KEEP.join('|')})(?:一?下)?来?)`
const SO = '(?:(?<=住)了)?(?:这个|这一?点|这[句段]话?|东西|事情?)?[吧哈哦啊呀啦]*'

/** 免得我忘了 · 我怕到时候搞混 · 别回头我又忘了 */
const FORGETS =
  /(?<=.{4})[，,。\s]*(?:(?:免得|省得)[^，,。]*|(?:可|千万)*(?:别|不要)[^，,。]{0,5}(?:忘|走错|[搞弄记]混|[搞弄记]错)了?|(?:不然|我?怕)[^，,。]{0,8}(?:忘|[搞弄记]混|[搞弄]错|记不[住得清]|找)[^，,。]{0,5}|留[个作]?纪念|(?<=[，,。！!\s])(?:给|以后|将来)[^，,。]{1,10}看)$/

/** What asks for it; all around that is kept. */
const FORMS: readonly RegExp[] = [
  // 记住了啊，老孙不吃辣 · 果果对芒果过敏，帮我记着
  new RegExp(`(?<=^|${MARK}|[\\d”」』]|^${POLITE}把[^，,。]{2,12})(?:把?${THAT}+)?${ASKS}${SO}${END}`),
  // 老孙不吃辣帮我记一下
  new RegExp(`(?<=[^，,。]{4})(?<![让叫说要])(?=[你帮给替])${ASKS}${SO}$`),
  new RegExp(`^${ASKS}(?![了不的得])`),
  new RegExp(`^(?!我)${POLITE}(记得|别忘了?|不要忘记)(?=我(?!们))`),
  // 这周菜单帮我记一下，周一番茄牛腩
  new RegExp(
    `(?<=^[^，,。：:；;]{2,12})(?<![让叫说要])(?:我(?:念叨|说))?(?:[你帮给替]|(?=记.{0,3}：))${ASKS}${SO}(?=${MARK}+[^])`,
  ),
]

/** The words to keep, and how it was asked for. */
export function readKeeping(text: string): { asking: string; content: string; isNamed: boolean } | undefined {
  // The first form that matches wins, so their order matters.
  for (const [at, form] of FORMS.entries()) {
    const found = form.exec(text)
    if (!found) continue
    // Recognises the form by its place: the one for 这周菜单帮我记一下，周一牛腩 has to stay last in `FORMS`,
    // and new ones go before it.
    const isNamed = at === FORMS.length - 1
    const before = text
      .slice(0, found.index)
      .replace(new RegExp(`^${POLITE}把(?:这个|这[段句]话)?`), '')
      .replace(/(?:[，,]这[一两几]?[样点件条句个些]?(?:事儿?)?)?(?:[你您]|先|千万|一定|可|都|也|一起)*$/, '')
    // The request is cut out of the middle, and what stands on either side of it is joined again
    // below.
    const after = text.slice(found.index + found[0].length)
    const rest = after.replace(new RegExp(`^${MARK}+`), '')
    // 存个电话，王师傅，139…: asked for by this word later.
    const kind = /个(电话|号码|灵感|想法|点子|念头)/.exec(found[0])?.[1]
    // A named list gets a colon: 这周菜单 and 周一牛腩 become 这周菜单：周一牛腩. Otherwise a comma goes in only
    // where both sides have words and no mark parts them.
    const between = isNamed ? '：' : rest && /[^：:，,。；;、！!\s]$/.test(before) ? '，' : ''
    const content = `${before}${between}${rest}`.replace(FORGETS, '').replace(EDGES, '')
    // Empty content stays empty even if a kind was named, since `keep` has to see that there is
    // nothing to keep yet.
    return { asking: found[0], content: kind && content ? `${kind}：${content}` : content, isNamed }
  }
  return undefined
}

/** "我都记下来了" asks for nothing. */
const IS_KEPT = /(?<![帮给替])我(?:都|也|已经|刚才?)*[记存](?:[^，,。]{0,3}了|着)/
/**
 * A number word is no question in 好几个 or 这几个, hence the lookbehind before 几.
 */
const IS_QUESTION = /[?？]|[吗么呢]$|怎么|什么|哪|谁|啥|如何|多少|(?<![这那好十])几[个条件]/
/** 省得回头又不知道是哪天的 */
const REASONS = /(?:省得|免得|不然|怕)[^，,。]*/g
/** What is over, or only told. */
const IS_TOLD = /了|过|[很真太]|觉得|发现|密码|[放住停藏搁存锁挂塞]在|在[^，,。]{1,12}[里上下边]$|[^要得]是/
/** 先放在你这里 keeps the words, whatever hours stand in them. */
const ASKS_TO_STORE = /[收放搁留寄录存]|底|[记存写]在?[你您](?:这|那|手)|这[里儿]/
/** A date of this month may sound like one of the next year. */
const IS_OVER =
  /昨天|前天|上个?[周月次]|是[^，,。]{2,12}[^，,。要]的(?:[，,。]|$)|^(?!.*(?:要|[明后]天|下个?[周月])).*(?:了$|[拍看见碰遇听捡钓测]到(?!时))/
const TO_DO =
  /^(?:[^，,。]{1,4}[让叫喊]我?)?(?:今天|我)*(?:要|得|去|买|交|取|寄|还|约|订|拿|带|给|打|联系|回|发|报名|预约|洗|修|换|开会)/
/** 我的课表，周一高数，周二英语 · 周六大夜周日下夜: what happens on each day of a list is no plan. */
const IS_LIST = /^[^，,：]{0,10}(?:表|单|谱|班|内容|要点)[，,：]|周.{1,4}[夜班休].{0,4}周.{1,4}[夜班休]/
/** How people are, how they are reached, and what they owe. */
export const LASTS =
  /(?:女儿|儿子|闺女|媳妇|老婆|老公|孩子|娃|孙[子女])叫|过敏|敏感|不耐受|忌口|吃不得|不能[吃喝闻碰沾提]|预产期|[胃肾肝心腰腿]不好|膝盖[^，,]{0,3}不好|支架|血[压糖](?:有点|偏)?高|糖尿病|小名|[不爱]吃|(?:不|别|莫)(?:要)?放(?=[一-龥])|喜欢|讨厌|(?:电话|手机|微信|号码?|分机)[是：:\s]*\d{3}|1\d{10}|生日|纪念日|忌日|[尺鞋]码|血型|车牌|属[鼠牛虎兔龙蛇马羊猴鸡狗猪]|[猫狗]叫|做过[^，,。]{0,3}手术|欠|赊|差我|习惯/

function keep(hearing: Hearing): Reply | undefined {
  const { text, clock, today, earlier } = hearing
  const { asking, content, isNamed } = readKeeping(text) ?? {}
  // 我都记下来了 tells of something done, and so does a bare request that ends in 了. Neither is a
  // request.
  if (!asking || content === undefined || IS_KEPT.test(text) || (!content && asking.endsWith('了'))) return undefined
  // 记住, 记得 and 别忘 make the content lasting whatever it says. After 记一下 the content itself decides,
  // by `LASTS`.
  const isForGood = /记[住得]|[别要]忘/.test(asking)
  if (IS_THAT.test(content) || /^(?:一|几)(?:件|些|个|点)[^，。]{0,3}$/.test(content)) {
    // It may mean what was said before.
    const before = asMeant(earlier[0] ?? '')
    // A bare 记一下 takes up the previous message, but a bare 记住 doesn't: it needs a word like 这 or 那
    // in the request, or else 小汐 asks what to remember. A previous message that was a request to
    // keep something is not taken up.
    const isMeant = before && (!isForGood || /[这那刚]/.test(asking)) && !readKeeping(before)
    return (
      (isMeant && keep({ ...hearing, text: `${isForGood ? '记住' : '记一下'}，${before}` })) ||
      says(isForGood ? ASK_MEMORY : ASK_JOTTING)
    )
  }
  // A full-width colon marks dictated text, which is kept even if it sounds like a question.
  const isDictated = text.includes('：')
  // The reasons are taken out first, because 省得回头又不知道是哪天的 contains 哪 but asks nothing.
  if (IS_QUESTION.test(text.replace(REASONS, '')) && !isDictated) return undefined
  // Without a day in the words, today stands in, so the comparisons below treat them as not in the
  // future.
  const { day = today, time } = readWhen(content, clock)
  const lasts = isForGood || LASTS.test(content)
  // A lasting fact becomes a plan only with an hour or a coming day and without words of habit
  // such as 每 or 生日. Other content needs an hour, a later day or an errand verb, and must not be
  // over, a list or plainly meant for storing. 记一下，明天交水费 is a plan because its day is after today.
  const isPlan = lasts
    ? !isDictated &&
      (time || /明天|后天|下个?[周月]/.test(content)) &&
      !/是|每|生日|纪念|习惯|喜欢|一般|通常/.test(content)
    : !isNamed &&
      !ASKS_TO_STORE.test(asking) &&
      !IS_LIST.test(content) &&
      !IS_OVER.test(content) &&
      !(day <= today && (IS_TOLD.test(content) || (time && clock.at(day, time) <= Date.now()))) &&
      (time || day > today || TO_DO.test(content))
  const planned = isPlan ? readTasks({ ...hearing, text: `待办：${content}` }) : undefined
  // If `readTasks` finds no task in a supposed plan, the words are still kept as a note.
  return planned ?? does(lasts ? remember : writeJotting, { content })
}

/** 先存你这儿 · 我怕忘 */
const ASKS_TO_KEEP =
  /^(?:你|您|请|麻烦|劳驾|帮我?|替我?|给[我俺咱]?|先|就|能|可以|能不能|这[个条段些]?|也|都|要|一定|千万|找个地方|这句话|[，,\s])*(?:(?:记|存|放|留|写|收)(?=$|[着在到你您侬这那一下起进上个好住牢吧呗哦])|save|mark|note|备注|保存|备忘)[^，,。]{0,9}$|^(?:我|省得|免得)?(?:老?怕|肯定|又|转头|总|已经|回头)*(?:忘|弄混|记不住)[^，,。]{0,6}$|^(?:别|不要|可别|千万)[^，,。]{0,3}忘[^，,。]{0,3}$|^(?:谢谢|btw|对了)[^，,。]{0,3}$/i

/** 这个记牢咯 · 你心里有个数 · 我是护士，平时倒班 */
const FOR_GOOD =
  /记[牢住]|一直记|放在?心上|有个?数|晓得|知道(?:一?下|就)|了解一下|要知道|记得这个|^(?:我|俺)(?:是|姓|住|轮休|的|在[^，,]{1,8}(?:上班|工作|上学|读书)|们?家|都是|每|平时|一般|下午|上午)|[女儿子婿孙娘][^，,]{0,2}在[^，,]{1,6}[上读工]|以后我(?:提|说)到/
export function keepTold(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  // 老伴儿姓赵，万一有个啥事用得着
  if (asksSomething(text.replace(/万一[^，,。]*/, '')) && !/[记存放写]/.test(text)) return undefined
  // Text with marks inside is sorted clause by clause below. Only a single clause goes through
  // `readKeeping`.
  const isLong = /[，,。！!；;]/.test(text)
  const told = (isLong ? undefined : readKeeping(text)?.content) || text
  // The split falls behind each mark, so that joining the clauses gives the marks back. A space
  // between Chinese words parts clauses too, and is lost.
  const clauses = told.split(/(?<=[，,。！!；;?？：:\n])|(?<=[\p{Script=Han}\d])\s+(?=\p{Script=Han})/u)
  // In 我是护士，平时倒班，记一下 the last clause is dropped and the first two are kept.
  const kept = clauses.filter((clause) => !ASKS_TO_KEEP.test(clause.replace(EDGES, '').replace(/[?？]$/, '')))
  // If every clause looks like a request, the whole text is kept instead of nothing.
  const content = (kept.length ? kept.join('') : told).replace(EDGES, '')
  // `FOR_GOOD` looks at the whole text, since 记牢 may stand in the very clause that was cut away.
  const lasts = LASTS.test(content) || FOR_GOOD.test(text) || !!readDebt(content)
  // A single character is too little to keep.
  return content.length > 1 ? does(lasts ? remember : writeJotting, { content }) : undefined
}

/** 果果的芒果过敏记下来没有 · 仓库钥匙那条还在不 */
const WHETHER =
  /^(?:你|把|帮我|给我)*([^，,。]{0,30}?)(?:你|都|已经|帮我|给我)*(?:[记存](?:下来?|住|上|好|着|起来)?了?|那[条个]还在)(?:没有?|[吗么不])[呀啊?？。]*$/

/** 电饭锅说明书塞在厨房最上面那格: who tells so will look for it. */
const LIES_AT =
  /^(?!.*(?:看[见到]|发现|小时候|以前|[?？]))[^，,。]{2,16}[放搁塞藏收压锁挂夹停埋][在到]了?[^，,。]{2,16}(?:[里上下面格层边头口楼屉柜箱盒包家]|那[儿里])了?(?:[，,][^，,。]{0,14})?。?$/

/** 我老婆不能闻百合花 · 前台分机8001 · 舍友叫罗一鸣 */
const IS_LIKE_THAT =
  /^(?!.*[?？吗]).{1,12}(?:[订买]的是[^，,]{0,6}[a-z]{1,2}\d{2,}|[班课]是(?:周|星期)[一二三四五六日][^，,]{0,3}[一二三四五六日]$|过敏|不能[吃喝闻碰沾]|[吃喝闻碰]不[得了惯]|(?:不|最|只)爱?[吃喝](?!饭|早|晚|药|惯)[^，,。了]{1,6}(?=$|[，,。])|(?:分机|密码|尾号)[是：:\s]*[a-z\d]{3}|(?:舍友|室友|同事|邻居|班主任|导师|房东)(?:叫|姓)(?!我))/

/** 我家猫叫汤圆，三岁 · 我女朋友属兔 · 我膝盖做过手术: said of one's own, it will be of use. */
const OF_ONES_OWN =
  /^(?!.*[?？吗])[我俺咱][^，,。了]{0,6}(?:属[鼠牛虎兔龙蛇马羊猴鸡狗猪](?=$|[，,。])|(?:[猫狗]|鹦鹉|兔子|乌龟|仓鼠|[儿孙]子|[女儿孙]女|闺女|姑娘|老婆|媳妇|老公|对象|女?朋友)(?:的?名字)?叫(?!我|[他她你起]|了)[^，,。得了]{1,4}(?=$|[，,。])|做过[^，,。]{0,3}手术|(?:膝盖|腰|胃|心脏|眼睛|颈椎|血[压糖脂])[^，,。]{0,2}(?:不好|不行|偏?高))/

export const keepWishes: readonly Wish[] = [
  {
    // 我每周三下午都在医院透析，那时候别找我
    heard:
      /^(?!.*(?:提醒|[叫喊催]我|[?？]))(?:[^，,。]*(?:每|都)[^。]*(?:别(?:来)?找我|接不了|不方便|没空)|(?!.*(?:今天|明天)).*[这那][^，,。]{0,2}(?:时间|时候|会儿)[^，,。]{0,3}别(?:给我)?安排)/,
    // 每 and 都 also occur in talk about others, so without 我 nothing is remembered.
    lead: ({ text }) => (/我/.test(text) ? does(remember, { content: text }) : undefined),
  },
  {
    isOffer: true,
    heard: new RegExp(`${LIES_AT.source}|${IS_LIKE_THAT.source}`, 'i'),
    lead(hearing) {
      const wanted = keepTold(hearing)
      // The finished reply travels as `wanted` beside the question instead of being given at once.
      return wanted && { ...asks('要我记下来吗？', ['记下来', '不用了']), wanted }
    },
  },
  {
    heard: WHETHER,
    lead({ earlier }, [, named = '']) {
      // Skips earlier messages that were a bare request. One that asks for nothing has undefined
      // content, which differs from the empty string, so it counts.
      const told = earlier.map((words) => asMeant(words)).find((words) => readKeeping(words)?.content !== '')
      // 记下来没有 alone names nothing, and the empty string passes `IS_THAT`, so the earlier message
      // is looked up instead.
      const question = IS_THAT.test(named) ? told : named
      return question ? does(recall, { question, asksWhether: true }) : says(ASK_MEMORY)
    },
  },
  { heard: /[记存忘收放留搁写摘抄丢扔]/, lead: keep },
  {
    heard: OF_ONES_OWN,
    lead(hearing) {
      const wanted = keepTold(hearing)
      return wanted && { ...asks('要我记住吗？', ['记住', '不用了']), wanted }
    },
  },
  {
    // 我婆婆对花粉过敏，可别忘了 · 羊骨头涨到九块五一斤了，别回头我又忘了
    heard:
      /^([^]+)[，,](?:可|千万)*(?:(?:别|莫|甭|不要|省得|免得|我?怕)[^，,。]{0,5}忘[了记]?|你?(?:要|得|一定)记[得住牢][啊呀]*|我?(?:老|总|也)*记不住我?)[。!！]*$/,
    lead({ clock }, [, content = '']) {
      // 明天交水费，别忘了 is to be done.
      if (readWhen(content, clock).day) return undefined
      // Comes before the check for plans, because a lasting fact may contain 要 or 得 as well.
      if (LASTS.test(content)) return does(remember, { content })
      // 师父说面要醒四十分钟 is no plan.
      const isPlan =
        !/^[^，,]{1,5}说/.test(content) && (TO_DO.test(content) || /[要得该]|[早晚天]各|每天/.test(content))
      // Only content with some fact in it is written down, such as a number, 是 or a final 了.
      // 羊骨头涨到九块五一斤了 passes by its numbers.
      return isPlan || !/[\d一二三四五六七八九十]|是|在|叫|了$/.test(content)
        ? undefined
        : does(writeJotting, { content })
    },
  },
  { after: ASK_MEMORY, lead: (_, [words = '']) => does(remember, { content: words }) },
  { after: ASK_JOTTING, lead: (_, [words = '']) => does(writeJotting, { content: words }) },
]
