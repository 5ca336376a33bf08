/** 老李头又赊了三百二 · 老李头还了我二百 · 谁欠我钱 · 他还欠多少: debts are no bills, and are kept as memories. */
import { isStory } from '../plugins/finance/toldOtherwise.ts'
import { debtsOf, isPartPaid, paidIn, paidSum, readDebt, tellDebts } from '../tools/debtTools.ts'
import { remember } from '../tools/memoryTools.ts'
import { createBill } from '../tools/moneyTools.ts'
import { recall } from '../tools/recallTools.ts'
import { completeTodo } from '../tools/todoTools.ts'
import { claimOn, payerIn } from './claimOn.ts'
import { readKeeping } from './keepWishes.ts'
import { does, type Wish } from './Wish.ts'

/** Said of nothing else: with more around it, it is a story. */
const IS_PLAIN = /^[^，,。！!；;]{4,24}(?:[，,][^，,。]{0,8}[还给][^，,。]{0,6})?[。！!]*$/
/** …，莫搞忘了 · …，帮我记住这笔 */
const NOT_TO_FORGET =
  /[，,](?:你|可|千万|帮我?|替我|先|给我)*(?:(?:[别莫]|不要|怕|免得|省得)[^，,。]{0,5}忘[^，,。]{0,3}|[记写][^，,。\d]{0,6})$/
const MOST_LETTERS = 60

/**
 * Tells what the user owes from what is owed to the user. A second 我 after 欠 is let through only
 * before a word of kinship, so 我欠我妈多少 still counts as the user's own debt.
 */
const OF_ME =
  /我(?:还|一共|总共|现在|在外面)*(?:都|也)*(?:欠|差)(?:了|着)*(?!我(?![爸妈哥姐弟妹叔舅姨姑公婆爷奶老岳家]))(?:谁|哪|几个人|别人|人家|我?[^，,。我]{1,6}?(?:多少|几|好多)|多少)|^还?欠(?!我(?![爸妈哥姐弟妹叔舅姨姑公婆爷奶老岳家]))/

export const debtWishes: readonly Wish[] = [
  {
    // 老周还剩多少
    heard: /^[^，,]{1,6}还[剩差有][^，,]{0,3}(?:多少|几|好多)[^，,]{0,4}$/,
    // 他 or 她 takes the last name in the list of debts. Otherwise the full name or its last two
    // characters must occur, so 建国 finds 张建国. Without a known name the sentence is left alone,
    // since 还剩多少 may be about anything.
    lead({ text, world, userId }) {
      const names = debtsOf(world, userId).map((debt) => debt.who)
      const who = /^那?[他她]/.test(text)
        ? names.at(-1)
        : names.find((name) => [name, name.slice(-2)].some((part) => text.includes(part)))
      return who ? does(tellDebts, { who }) : undefined
    },
  },
  {
    heard:
      /(?:谁|哪些人|有没有人|还有人|几个人)[^，,。]{0,6}(?:欠|赊|没[还给]|借)|[欠差]我[^，,。]{0,6}(?:谁|哪|几|多少|好多)|欠(?:着|了|我|账|钱)*(?:多少|几|好多)|(?:赊|欠|外)[账债][^，,。]{0,4}(?:多少|哪些|谁|明细)|我[^，,。]{0,4}欠(?:我(?=[爸妈哥姐弟妹叔舅姨姑公婆爷奶老岳家]))?[^，,。我]{1,6}(?:钱|多少|几)|^还?欠(?:我(?!多少|几))?[^，,我]{1,6}(?:多少|几)|钱[^，,。]{0,3}没(?:收|要|还)回来/,
    lead({ text, world, userId }) {
      // The pattern also catches plain statements, so a question word or mark is required here; a
      // wish for advice or a reminder is declined.
      if (/[怎咋]么?办|提醒/.test(text) || !/谁|哪|几|多|吗|没有|明细|[?？]/.test(text)) return undefined
      const isMine = OF_ME.test(text)
      // Just the debts running in the direction asked about count, so a name from the other side
      // isn't picked.
      const names = debtsOf(world, userId)
        .filter((debt) => !!debt.isMine === isMine)
        .map(({ who }) => who)
      // It may have been told in other words, or in passing.
      if (!names.length) return does(recall, { question: text })
      const who = names.find((name) => text.includes(name)) ?? (/^那?[他她]/.test(text) ? names.at(-1) : undefined)
      return does(tellDebts, { who, isMine })
    },
  },
  {
    heard: /欠|赊|借|还|[钱账款]|[给结清]钱?了|[转还给]我了|[交付]清/,
    lead(hearing) {
      const { text, world, userId } = hearing
      if (text.length > MOST_LETTERS || /[?？吗]$|提醒/.test(text)) return undefined
      const told = text.replace(NOT_TO_FORGET, '')
      // If an ending such as ，帮我记住这笔 was cut off, what stands before it is kept; otherwise
      // `readKeeping` may find the request. A set `kept` later lets the sentence pass without the
      // `isPlain` and `isStory` tests.
      const kept = told === text ? readKeeping(text)?.content : told
      const content = kept ?? text
      const deed = { tool: remember, input: { content } }
      const known = debtsOf(world, userId)
      const paid = paidIn(content, known)
      const claim = /没/.test(content) ? undefined : claimOn(hearing, content)
      const settled = claim && !isPartPaid(content) ? [{ tool: completeTodo, input: { id: claim.id } }] : []
      if (paid) {
        // 老李还了两百, or all of it
        const amount = paidSum(content) ?? paid.amount
        // Paying back one's own debt is an expense, and being paid back is income. The bill is
        // left out below when no amount is known.
        const [type, description] = paid.isMine ? ['expense', `还${paid.who}`] : ['income', `${paid.who}还的钱`]
        const bill = { tool: createBill, input: { type, amount, category: '其他', description } }
        return { deeds: [deed, ...(amount ? [bill] : []), ...settled, { tool: tellDebts, input: { who: paid.who } }] }
      }
      // 老周刚转我了，三百整: as much as was to be asked for, if it isn't said
      const sum = claim && (paidSum(content) ?? paidSum(claim.title))
      if (claim && sum) {
        const description = `${payerIn(content)}给的钱`
        const bill = { type: 'income' as const, amount: sum, category: '其他', description }
        return { deeds: [{ tool: createBill, input: bill }, ...settled] }
      }
      const debt = readDebt(content)
      // 客户欠我六千块尾款，欠得比我理直气壮 is a story.
      const isPlain =
        IS_PLAIN.test(text) ||
        /借我?[^，,]*[，,]我[也就]?借[^，,]{0,3}了$/.test(text) ||
        /没[给付]钱|没把钱给|没给[，,。]?$|赊|欠着|说[^，,]{0,6}[还给]我?[。]?$/.test(text)
      // 欠小雨 35 块，周一得还她 is to be done.
      if (!debt || (!kept && (isStory(text.replace(/[，,].*/, '')) || !isPlain))) return undefined
      if (
        debt.isMine &&
        /得|要|提醒|忘|记/.test(text) &&
        /[明后]天|下?周[一二三四五六日天]|[\d一二三四五六七八九十][号日]/.test(text)
      )
        return undefined
      // `known` was read before this sentence is remembered, so it tells whether the person had a
      // debt already. Only then is the standing told after the new note.
      const isKnown = known.some(({ who }) => who === debt.who)
      return { deeds: isKnown ? [deed, { tool: tellDebts, input: { who: debt.who } }] : [deed] }
    },
  },
]
