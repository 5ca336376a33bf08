/** 小宝生日是哪天 · 水管钥匙放在哪里了 · 明天几点叫我来着 · 我有哪些日记 */
import { ASK_NAME, asksSomething, isTalk, nameIn } from '../assistant/answerTo.ts'
import { findKept, FITS, isTold } from '../memory/findKept.ts'
import { memoriesOf } from '../memory/memories.ts'
import { assistantSettingsOf } from '../settings/assistantSettings.ts'
import { remember } from '../tools/memoryTools.ts'
import { recall } from '../tools/recallTools.ts'
import { tellDay, tellDays } from '../tools/todoTools.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** Somebody's question that is told. */
const IS_TOLD = /[说问](?:我|他|她|：|:)|我[说问]/
/** Asks for what somebody has kept, and not for a view of it. */
const IS_OWN =
  /来着|找不[到着]|想不起|多久[没不]|之前|以前|上一?次|上回|[放搁藏]|生日|记得|说过|告诉过|钥匙|密码|(?:[日随笔]记|那篇)[里中]|^我(?!们).*(?:什么|啥|哪|几|多少|谁)/
/**
 * Tested before the search, so a match here refuses even a question that something kept would fit.
 * The lookaheads let recall through: 中午吃什么 asks for advice, 中午吃什么来着 for what was told.
 */
const NO_RECALL =
  /为什么|怎么(?!称呼|走的)|该|应该|想|(?<![爱欢不])[吃玩做穿](?:什么|啥)(?!.*来着)|还是|推荐|建议|觉得|合适|你(?!还?记得|还?知道|说过)|能不能|可不可以|提醒我(?!.*(?:来着|几点))|安排|天气|新闻/

function findAnswer({ text, clock, world, userId }: Hearing): Reply | undefined {
  if (!asksSomething(text) || IS_TOLD.test(text) || NO_RECALL.test(text)) return undefined
  // Words that are nothing but a time leave an empty rest, and the full text stands in.
  const whole = readWhen(text, clock).rest || text
  // 护照呢，翻半天没看见
  const [first = ''] = text.split(/[，,。！!；;]/).filter(asksSomething)
  // The whole sentence is tried first. Its first asking clause is a second chance, for when the
  // words around it pull the fit below FITS.
  const question = [whole, first].find((words) => findKept(world, userId, words).fit >= FITS)
  // Without a good fit the search still runs if the words sound like something of the user's own.
  // Plain talk and the rest get undefined.
  if (!question && (!IS_OWN.test(text) || isTalk(text))) return undefined
  return does(recall, { question: question ?? whole })
}

const WHEN =
  '(?:你还?记不记得|我|刚[才刚]?|之前|以前|上次|昨天|前几天|今天|都|一共|有没有|是不是|[说提讲记]没|[跟和]你)*'
/**
 * Group 1 of each form is what the search is given: 我刚才是不是说过要买奖品 yields 要买奖品.
 */
const TOLD: readonly RegExp[] = [
  // 我刚才是不是说过要买奖品 · 我记过哪些关于《背影》的内容
  new RegExp(
    `^(?=.*(?:哪些|什么|啥|有没有|是不是|记不记得|[说提讲记]没|[?？吗么没有]$))${WHEN}(?:说|提|讲|聊|记|告诉你?)(?:起|到)?过(?:你)?(?:哪些|什么|啥)?(?:关于|有关)?([^]{2,30}?)(?:的(?:内容|事情?|话|东西|记录))?(?:吗|没有?|么)?[?？]*$`,
  ),
  /^(?:看看)?我(?:记)?的?(灵感|想法|点子)(?:都|一共)?有(?:哪些|什么|啥)[?？]*$/,
  // 关于奶奶我都记了些什么
  new RegExp(
    `^(?:关于|有关)([^]{1,20}?)(?:的事情?)?[，,]?${WHEN}(?:说|提|讲|聊|记|写)(?:起|到)?[了过]些?(?:哪些|什么|啥)`,
  ),
]

/** Stands before the search, which knows neither memories nor bills. */
export const toldWishes: readonly Wish[] = [
  {
    // 花几天浇一次水
    heard: /^(?!.*(?:提醒|[叫喊]我)).{1,10}(?:几天|多久|几个?[月周小]\S?)[^，,。]{1,5}一次[^，,。]{0,3}$/,
    lead: ({ world, userId, text }) => (isTold(world, userId, text) ? does(recall, { question: text }) : undefined),
  },
  {
    heard: /过|记|说|提|有[哪什啥]/,
    lead({ text }) {
      // Each form is anchored at the start, so a lead-in such as 帮我查一下 has to go first.
      const asked = text.replace(/^(?:帮我|给我)*(?:[查看想找][查看想找]|[查看想找]一?下)/, '')
      const [question] = TOLD.flatMap((form) => form.exec(asked)?.[1] ?? [])
      return question ? does(recall, { question }) : undefined
    },
  },
]

export const recallWishes: readonly Wish[] = [
  {
    after: ASK_NAME,
    lead: (_, [text = '']) =>
      text.length < 12 ? does(remember, { content: `我叫${nameIn(text) ?? text}` }) : undefined,
  },
  {
    heard: /我(?:叫(?:什么|啥)|姓(?:什么|啥)|是谁|的名字)/,
    lead({ world, userId, earlier }) {
      const told = memoriesOf(world)
        .all(userId)
        .map(({ content }) => content)
      const { customAddress = [] } = assistantSettingsOf(world).read(userId)
      // The first name wins: customAddress, then memories from the end of their list, then the
      // earlier words. reverse() works in place, but on the array that map has just made.
      const [name] = [customAddress, [...told.reverse(), ...earlier].flatMap((words) => nameIn(words) ?? [])].flat()
      // ASK_NAME closes the reply, and a short answer to it is stored by the wish above.
      return says(name ? `你是${name}呀。` : `你还没告诉过我。${ASK_NAME}`)
    },
  },
  { heard: /忘了(?:些|点)?(?:什么|啥)|(?:落|漏)(?:下|了)+(?:什么|啥)/, lead: () => does(tellDay, {}) },
  {
    // 明天几点叫我来着
    heard: /几点(?:钟)?(?:要|会|得)?(?:叫|喊|提醒|通知)我|(?:叫|喊|提醒)我.{0,6}几点/,
    lead({ text, clock, today }) {
      const { day } = readWhen(text, clock)
      // 几点叫我来着 without a day is answered with two days, starting today.
      return day ? does(tellDay, { date: day }) : does(tellDays, { from: today, days: 2, name: '今明两天' })
    },
  },
  { heard: /./, lead: findAnswer },
  {
    // 家里wifi密码
    heard:
      /^[^，,。过了是有打今明昨]{0,10}(?:密码|生日|电话|手机号|微信号|地址|号码|编号|尺码|血型|车牌|[学工账单卡尾房]号|后[几三四五六]位)$/,
    // The thing asked for must end the sentence, and a 了, 是 or 有 before it bars the match, so
    // 我改了密码 starts no search.
    lead: ({ text }) => does(recall, { question: text }),
  },
]
