/** 随记：今天看到了彩虹 · 日记再加一句 · 整理今天的日记 */
import { isTold } from '../assistant/answerTo.ts'
import { addToDiary, createDiary, reviewDiaries, writeDiary, writeJotting } from '../tools/diaryTools.ts'
import { dayAfter } from '../userClock.ts'
import { ASK_JOTTING, IS_THAT, readKeeping } from './keepWishes.ts'
import { asMeant } from './listenTo.ts'
import { DAY, POLITE } from './phrases.ts'
import { readSpan } from './readSpan.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Sorts what is to be written down into jottings, additions to the diary, new entries, and entries
 * or reviews made from what is there. Words that merely point back, such as 刚才说的, are replaced by
 * the sentence before if that was told and not wished. Where the words are missing, `ASK_MOMENT`
 * or `ASK_WORDS` is said, and the wish with the same constant in `after` takes the answer as the
 * entry. These two texts therefore link one turn to the next, and both sides must use the
 * constant.
 */
const ASK_MOMENT = '今天最想记住的是哪一刻？'
const ASK_WORDS = '好，写出来会松快些。想写什么，说给我，我放进日记。'

const IS_QUESTION = /[?？]|[吗呢]$|怎么|(?<!没)什么|哪里|哪儿|如何/

/**
 * In each form the first group holds the words to jot down, and it may be empty. The first form
 * that matches decides.
 */
const JOTTINGS: readonly RegExp[] = [
  new RegExp(`^${POLITE}(?:记|写|加|发|存)(?:一?[个条篇]|进|到)?[随笔]记(?:里|一下)?([^]*)$`),
  /^(?:今天的?)?随记[里中]?面?(?:帮我?|给我?|再|[，,\s])*[加记写添]上?(?:一?[条句笔个])?[：:，,\s]+([^]+)$/,
  /^随记(?:一下)?(?=[：:，,。\s]|$)([^]*)$/,
  new RegExp(
    `^(?:把)?([^]+?)(?:[，,。]+(?:把|将)?这[个条句段])?${POLITE}(?:记|写|放|存)(?:到|进|在|入|成|为)(?:随记|笔记)(?:里|中)?(?:吧)?[。!！~\\s]*$`,
  ),
]

/** 把刚才说的写进日记 · 存到随记里: what was just told, if it was no wish. */
const meant = (named: string, { earlier: [before = ''] }: Hearing) =>
  !IS_THAT.test(named) ? named : isTold(before) ? before : ''

function jot(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const found = JOTTINGS.map((form) => form.exec(text)?.[1]).find((words) => words !== undefined)
  // Undefined means that no form matched, while an empty text is a jotting still without words. A
  // question is declined unless a colon introduces it, as in 随记：为什么…？
  if (found === undefined || (IS_QUESTION.test(text) && !/^\s*[：:]/.test(found))) return undefined
  const content = found.replace(/^[，,。、：:；;\s]+/, '').trim()
  // With no words of its own, the sentence can point back only if it says 到随记, 进随记 or 在随记. If
  // nothing comes of that, the user is asked for the words.
  const told = content || /[到进在]随记/.test(text) ? meant(content, hearing) : ''
  return told ? does(writeJotting, { content: told }) : says(ASK_JOTTING)
}

/** 写一条，脱口秀段子：… */
const DICTATED = new RegExp(`^${POLITE}[写记](?:上|下)?一?[条段句笔][，,：:]\\s*([^]{4,})$`)
/**
 * After the verb there must be a measure such as 一句 or else a colon, comma or blank, so that a
 * verb running on into other words isn't taken for an addition.
 */
const LINE = '(?:上|进|充)?(?:(?:一|两|几)?[句段点笔条]话?|(?=[：:，,\\s]))'
/** 日记再加一句，炸鸡真香 */
const MORE_FIRST = new RegExp(
  `^${POLITE}(?:[在往给]?(?:今天|刚[才刚]?)?(?:的|[这那]篇)?日记(?:里面?|后面?|最后|末尾)*|(再))${POLITE}[加补添写续记]${LINE}[：:，,\\s]*([^]+)$`,
)
/** 炸鸡真香，加到日记里 */
const MORE_LAST = new RegExp(
  `^(?:把)?([^]{4,}?|[这那][个些段句]?)[，,\\s]*${POLITE}[加补添写记][到进在]?(?:今天的?)?日记(?=[里后去吧。!！~]|$)(?:里面?|后面?)?(?:去|吧)?[。!！~]*$`,
)

/** 穿羽绒服学了一天，也挺好，日记就这么写 */
const SO_IT_IS =
  /^([^]{4,}?)[，,。！!\s]+(?:今天的?)?日记(?:里|上|就|也|可以|给我|帮我)*(?:(?:这么|这样|照这个|照着)(?:写|记)|[添加补](?:上|进去|一笔))(?:上|吧|了|就[行好])*[。!！~]*$/

/**
 * A bare 再加一句，炸鸡真香 doesn't name the diary, so it counts only if the last reply contained 日记了. If
 * the words point back but nothing was told before, the moment worth keeping is asked for.
 */
function goOn(hearing: Hearing, named: string | undefined, isBare = false): Reply | undefined {
  const { text, question } = hearing
  const isMeant = !isBare || /日记了/.test(question)
  if (!isMeant || !named || IS_QUESTION.test(text)) return undefined
  const content = meant(named, hearing)
  return content ? does(addToDiary, { content }) : says(ASK_MOMENT)
}

/** What is named a jotting or a diary is one, whatever sums and hours stand in it. */
export const namedNotes: readonly Wish[] = [
  { heard: /[随笔]记/, lead: jot },
  {
    heard: DICTATED,
    // The words must contain a full-width colon, as a heading like 脱口秀段子：… does; without it the
    // sentence is left to others.
    lead: (_, [, content = '']) => (/：/.test(content) ? does(writeJotting, { content }) : undefined),
  },
  {
    // 再加一条，留言本封面让客人自己画: to what was just noted
    heard: /^(?:再|还)(?:加|记|补|写)(?:上|一)*[条个句点][，,：:\s]*([^]{4,})$/,
    // A bare 再加一条 belongs to the jottings only right after the reply that one was saved.
    lead: ({ question }, [, content = '']) =>
      question.startsWith('记进随记了') ? does(writeJotting, { content }) : undefined,
  },
  { heard: MORE_FIRST, lead: (hearing, [, isBare, content]) => goOn(hearing, content, !!isBare) },
  { heard: MORE_LAST, lead: (hearing, [, content]) => goOn(hearing, content) },
  {
    // 加到日记里吧, of what was told before
    heard: new RegExp(`^${POLITE}[加补添写记放存]+[到进入]今?天?的?日记[里中]?面?(?:去|吧|一下)*[。!！~]*$`),
    // A reply that the diary already has it stops the same words from being added twice. Otherwise
    // the sentence before is used, either as told or with its request to keep it removed.
    lead({ earlier: [before = ''], question }) {
      if (/(?:写|加)进.{0,4}日记了/.test(question)) return says('已经在日记里了。')
      const content = isTold(before) ? before : readKeeping(asMeant(before))?.content
      return content ? does(addToDiary, { content }) : says(ASK_MOMENT)
    },
  },
  { heard: SO_IT_IS, lead: (hearing, [, content]) => goOn(hearing, content) },
  {
    heard: new RegExp(
      `^(?:${POLITE}(?:写|记)(?:[一两几]?[篇个句段点]|进|到)?)?(?:今[天日]的?)?日记[里吧]?(?:[：:\\n]\\s*|[，,\\s]+(?:就写|(?=.{8})))(\\S[^]*)$`,
    ),
    lead: (_, [, content]) => does(writeDiary, { content: content! }),
  },
]

export const diaryWishes: readonly Wish[] = [
  {
    // 我想写今天的日记。请先问我今天最想记住的一个片段
    heard: new RegExp(`^(?!.*提醒).{0,4}(?<!不)想写(?:一?篇|今天的?)*日记`),
    lead: () => says(ASK_MOMENT),
  },
  {
    // 心里堵得慌，想写点东西
    heard: /^(?!.*提醒)[^。]{0,20}(?<!不)想写(?:点|些|几句|几个)(?:东西|什么|字|话|心情)?[。!！~]*$/,
    // Nothing is written yet; the next message as a whole becomes the entry.
    lead: () => says(ASK_WORDS),
  },
  { after: ASK_WORDS, lead: (_, [words = '']) => does(writeDiary, { content: words }) },
  {
    heard:
      /^(?=.{4,24}$)[^，,。]{0,8}(?:[周月年]|星期|最近|这几天)[^，,。]{0,3}日记[^，,。]{0,3}(?:整理|总结|汇总|串)|(?:回看|回顾|复盘|(?:总结|整理)[^。]{0,6}(?:周|星期|最近|这几天))[^。]{0,12}日记/,
    // Without a span in the text the review covers seven days, from six days ago up to today.
    lead({ text, clock, today }) {
      const { from, to } = readSpan(text, clock) ?? { from: dayAfter(today, -6), to: today }
      return does(reviewDiaries, { from, to })
    },
  },
  {
    heard: new RegExp(
      `^${POLITE}(?:[^找查搜翻看哪写]{0,12}(?:整理|生成|总结|汇总|串)[^，。]{0,10}日记|[^找查搜翻看读念]{0,8}写(?:[一两几篇个句段点成出好下]|${DAY}|昨天|前天|的)*日记|(?:整理|总结)一?下?今天|(?:给|把)?今天的?(?:写|做|来)?一?[个份下]?(?:总结|小结)(?:一下)?)(?:吧|一下)?[。!！~\\s]*$`,
    ),
    // If no day is named, today is meant. Days to come have nothing to put together, and
    // questions, reminders, repeated wishes, negations and talk of finished writing are declined
    // too, since the wide pattern also catches them.
    lead({ text, clock, today }) {
      const { day = today } = readWhen(text, clock)
      if (day > today || IS_QUESTION.test(text) || /提醒|每[天晚周]|[没不别]|写[了过完]/.test(text)) return undefined
      return does(createDiary, { date: day })
    },
  },
  {
    after: ASK_MOMENT,
    lead: (_, [words = '']) => does(writeDiary, { content: words }),
  },
]
