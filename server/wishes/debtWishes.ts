/** 老李头又赊了三百二 · 老李头还了我二百 · 谁欠我钱 · 他还欠多少: debts are no bills, and are kept as memories. */
import { isStory } from '../plugins/finance/toldOtherwise.ts'
import { debtsOf, isDebtor, readDebt, tellDebts } from '../tools/debtTools.ts'
import { remember } from '../tools/memoryTools.ts'
import { recall } from '../tools/recallTools.ts'
import { readKeeping } from './keepWishes.ts'
import { does, type Wish } from './Wish.ts'

/** Said of nothing else: with more around it, it is a story. */
const IS_PLAIN = /^[^，,。！!；;]{4,24}(?:[，,][^，,。]{0,8}[还给][^，,。]{0,6})?[。！!]*$/

export const debtWishes: readonly Wish[] = [
  {
    heard:
      /(?:谁|哪些人|有没有人|几个人)[^，,。]{0,6}(?:欠|赊|没还)|[欠差]我[^，,。]{0,6}(?:谁|哪|几个|多少)|(?<!我)(?<!我还)欠(?:着|了|我|账|钱)*(?:多少|几)|(?:赊|欠|外)[账债][^，,。]{0,4}(?:多少|哪些|谁|明细)/,
    lead({ text, world, userId }) {
      if (/[怎咋]么?办/.test(text)) return undefined
      const names = debtsOf(world, userId).map(({ who }) => who)
      // It may have been told in other words, or in passing.
      if (!names.length) return does(recall, { question: text })
      const who = names.find((name) => text.includes(name)) ?? (/^那?[他她]/.test(text) ? names.at(-1) : undefined)
      return does(tellDebts, { who })
    },
  },
  {
    heard: /欠|赊|借|还|[钱账]给/,
    lead({ text, world, userId }) {
      const kept = readKeeping(text)?.content
      const content = kept ?? text
      const debt = readDebt(content)
      if (!debt || /[?？吗]$/.test(text) || (!kept && (isStory(text.replace(/[，,].*/, '')) || !IS_PLAIN.test(text))))
        return undefined
      const isKnown = isDebtor(world, userId, debt.who)
      // Who pays back what nobody has noted was told of.
      if (debt.amount < 0 && !isKnown && !kept) return undefined
      const deed = { tool: remember, input: { content } }
      return { deeds: isKnown ? [deed, { tool: tellDebts, input: { who: debt.who } }] : [deed] }
    },
  },
]
