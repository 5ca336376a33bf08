/** 记住我对花生过敏 · 老孙电话 13804001234，存一下 · 这周菜单帮我记一下，周一牛腩: who asks to keep something gets it kept. */
import { writeJotting } from '../tools/diaryTools.ts'
import { remember } from '../tools/memoryTools.ts'
import { recall } from '../tools/recallTools.ts'
import { asMeant } from './listenTo.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readTasks } from './readTasks.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

export const ASK_MEMORY = '要我记住什么？一句话告诉我就好。'
export const ASK_JOTTING = '想记点什么？'

const MARK = '[：:，,。；;！!\\s]'
/** 刚才说的那个 · 这件事 */
const THAT = '(?:刚才?|让你记的|东西|我?说过?的|上面的?|[这那](?:个|些|[条句]?话|条|件?事)?)'
export const IS_THAT = new RegExp(`^(?:[嗯好行对]+的?)?${THAT}*的?话?$`)
const ASKS = `${POLITE}(?:一定|永远|长期|也|先|随手)*((?:备忘(?!录)|记录|保存|存起来|(?<!日|随|笔)[记存](?:点(?=东西|事)|住|好|上(?![次个周月])|着点?|(?=[：:])|一?下|一[笔条个]|个(?:电话|号码?|事儿?|灵感|想法|点子|念头)(?=${MARK}|$)|[到进在](?!待办|日程|日历|行程|清单|账)[^，,。]{1,8}[里中](?=${MARK}|$)))(?:一?下)?来?)`
const SO = '(?:(?<=住)了)?(?:这个|这一?点|这[句段]话?|东西|事情?)?[吧哈哦啊呀啦]*'

/** What asks for it; all around that is kept. */
const FORMS: readonly RegExp[] = [
  // 记住了啊，老孙不吃辣 · 果果对芒果过敏，帮我记着
  new RegExp(`(?<=^|${MARK}|\\d|^${POLITE}把[^，,。]{2,12})(?:把?${THAT}+)?${ASKS}${SO}(?=${MARK}|$)`),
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
  for (const [at, form] of FORMS.entries()) {
    const found = form.exec(text)
    if (!found) continue
    const isNamed = at === FORMS.length - 1
    const before = text.slice(0, found.index).replace(new RegExp(`^${POLITE}把(?:这个)?`), '')
    const after = text.slice(found.index + found[0].length)
    const rest = after.replace(new RegExp(`^${MARK}+`), '')
    // 存个电话，王师傅，139…: asked for by this word later.
    const kind = /个(电话|号码|灵感|想法|点子|念头)/.exec(found[0])?.[1]
    const between = isNamed ? '：' : rest && /[^：:，,。；;、！!\s]$/.test(before) ? '，' : ''
    const content = `${before}${between}${rest}`.replace(EDGES, '')
    return { asking: found[0], content: kind && content ? `${kind}：${content}` : content, isNamed }
  }
  return undefined
}

/** "我都记下来了" asks for nothing. */
const IS_KEPT = /(?<![帮给替])我(?:都|也|已经|刚才?)*[记存](?:[^，,。]{0,3}了|着)/
const IS_QUESTION = /[?？]|[吗么呢]$|怎么|什么|哪|谁|啥|如何|多少|几[个条件]/
/** What is over, or only told. */
const IS_TOLD = /了|过|[很真太]|觉得|发现|密码|[放住停藏搁存锁挂塞]在|在[^，,。]{1,12}[里上下边]$|[^要得]是/
/** A date of this month may sound like one of the next year. */
const IS_OVER = /^(?!.*(?:要|[明后]天|下个?[周月])).*(?:了$|[拍看见碰遇听捡钓测]到(?!时))/
const TO_DO = /^(?:今天|我)*(?:要|得|去|买|交|取|寄|还|约|订|拿|带|给|打|联系|回|发|报名|预约|洗|修|换|开会)/
/** 我的课表，周一高数，周二英语 · 周六大夜周日下夜: what happens on each day of a list is no plan. */
const IS_LIST = /^[^，,：]{0,10}(?:表|单|谱|班|内容|要点)[，,：]|周.{1,4}[夜班休].{0,4}周.{1,4}[夜班休]/
/** How people are, how they are reached, and what they owe. */
export const LASTS =
  /(?:女儿|儿子|闺女|媳妇|老婆|老公|孩子|娃|孙[子女])叫|过敏|敏感|不耐受|忌口|吃不得|不能[吃喝]|预产期|[胃肾肝心腰腿]不好|膝盖[^，,]{0,3}不好|支架|血[压糖](?:有点|偏)?高|糖尿病|小名|[不爱]吃|喜欢|讨厌|(?:电话|手机|微信|号码?)[是：:\s]*\d{3}|1\d{10}|生日|纪念日|[尺鞋]码|血型|车牌|欠|赊|差我|习惯/

function keep(hearing: Hearing): Reply | undefined {
  const { text, clock, today, earlier } = hearing
  const { asking, content, isNamed } = readKeeping(text) ?? {}
  if (!asking || content === undefined || IS_KEPT.test(text) || (!content && asking.endsWith('了'))) return undefined
  const isForGood = /记[住得]|[别要]忘/.test(asking)
  if (IS_THAT.test(content) || /^(?:一|几)(?:件|些|个|点)[^，。]{0,3}$/.test(content)) {
    // It may mean what was said before.
    const before = asMeant(earlier[0] ?? '')
    const isMeant = before && (!isForGood || /[这那刚]/.test(asking)) && !readKeeping(before)
    return (
      (isMeant && keep({ ...hearing, text: `${isForGood ? '记住' : '记一下'}，${before}` })) ||
      says(isForGood ? ASK_MEMORY : ASK_JOTTING)
    )
  }
  const isDictated = text.includes('：')
  if (IS_QUESTION.test(text) && !isDictated) return undefined
  const { day = today, time } = readWhen(content, clock)
  const lasts = isForGood || LASTS.test(content)
  const isPlan = lasts
    ? !isDictated &&
      (time || /明天|后天|下个?[周月]/.test(content)) &&
      !/是|每|生日|纪念|习惯|喜欢|一般|通常/.test(content)
    : !isNamed &&
      !IS_LIST.test(content) &&
      !IS_OVER.test(content) &&
      !(day <= today && (IS_TOLD.test(content) || (time && clock.at(day, time) <= Date.now()))) &&
      (time || day > today || TO_DO.test(content))
  const planned = isPlan ? readTasks({ ...hearing, text: `待办：${content}` }) : undefined
  return planned ?? does(lasts ? remember : writeJotting, { content })
}

/** 果果的芒果过敏记下来没有 · 仓库钥匙那条还在不 */
const WHETHER =
  /^(?:你|把|帮我|给我)*([^，,。]{0,30}?)(?:你|都|已经|帮我|给我)*(?:[记存](?:下来?|住|上|好|着|起来)?了?|那[条个]还在)(?:没有?|[吗么不])[呀啊?？。]*$/

export const keepWishes: readonly Wish[] = [
  {
    heard: WHETHER,
    lead({ earlier }, [, named = '']) {
      const told = earlier.map((words) => asMeant(words)).find((words) => readKeeping(words)?.content !== '')
      const question = IS_THAT.test(named) ? told : named
      return question ? does(recall, { question, asksWhether: true }) : says(ASK_MEMORY)
    },
  },
  { heard: /记|存|忘/, lead: keep },
  {
    // 我婆婆对花粉过敏，可别忘了
    heard: /^([^]+)[，,](?:可|千万)*(?:别|不要)忘[了记]?[。!！]*$/,
    lead: (_, [, content = '']) => (LASTS.test(content) ? does(remember, { content }) : undefined),
  },
  { after: ASK_MEMORY, lead: (_, [words = '']) => does(remember, { content: words }) },
  { after: ASK_JOTTING, lead: (_, [words = '']) => does(writeJotting, { content: words }) },
]
