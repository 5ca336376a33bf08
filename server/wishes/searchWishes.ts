/** 找一下去年夏天去海边的照片和日记 · 搜一下牙医 · 我写过江边吗 · 上周的照片 */
import { findAssistantPages } from '../../src/core/pages/assistantPages.ts'
import { findKept } from '../memory/findKept.ts'
import { findRecords } from '../resources/findRecords.ts'
import { recall } from '../tools/recallTools.ts'
import { searchRecords, type Kind } from '../tools/searchTools.ts'
import { POLITE } from './phrases.ts'
import { readSpan } from './readSpan.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Reads requests to look something up and turns them into one call of searchRecords. The rows of
 * listWishes and searchWishes cut the useful part out of a sentence, often rebuild it as "when 的
 * kind", and hand it to readSearch(), which separates the time span, the kinds of record and the
 * search words. The table here feeds both the patterns that recognise a kind and the lookup that
 * translates it, so a new word needs adding only once. Finding can also lead elsewhere: to
 * recall() for what is kept in memory, or to links for pages of the app.
 */
const KIND_WORDS: readonly [RegExp, readonly Kind[]][] = [
  [/照片|相片|图片|截图|合照|合影|自拍/, ['photo']],
  [/视频|录像/, ['video']],
  [/日记/, ['diary']],
  [/随记|笔记/, ['note']],
  [/待办/, ['todo']],
  [/聊天记录|聊天/, ['chat']],
  [/群聊/, ['group']],
  [/文件|文档|附件|资料/, ['attachment', 'photo', 'video', 'webpage']],
  [/目标/, ['goal']],
  [/网页/, ['webpage']],
  [/通话记录|通话/, ['call']],
  [/每日精选|精选/, ['digest']],
]
/**
 * The sources are pasted into larger patterns, so the entries must have no capturing groups: one
 * would shift the positions that the rows destructure. 记录 and 内容 are recognised here but stand for
 * no kind.
 */
const ONE = `(?:${KIND_WORDS.map(([word]) => word.source).join('|')}|记录|内容)`
const KINDS = `${ONE}(?:(?:[、，,和跟与]|以及|还有)${ONE}){0,11}`
const AT_END = new RegExp(`(?:的|里)?(?:[这那][一几]?[篇条张个段份次])?(${KINDS})(?:里面?|中)?$`)
const AT_START = new RegExp(`^(?:我的?)?(${KINDS})(?:里面?|中|[：:，,\\s])`)
const SO_ON =
  '(?:吗|呢|有吗|有哪些|[在放存]?到?哪[里儿]?(?:去)?了|在哪里?|在哪儿|[是在]?(?:哪一?天|什么时候)写?的?)?[?？。!！]*$'

/** 搜一下 · 找找 · 翻一翻 */
const FIND = new RegExp(
  `^${POLITE}(?:搜索|查找|[找搜查翻](?:一下|一?[找搜查翻]|下|出来?(?!来?(?:了|一?[个些条]))|(?<!翻)到)看?看?|搜(?![到了过出得]))[：:，,\\s]*([^]*)$`,
)
/** 有没有海边的照片 · 上周的照片呢 */
const RECORDS = new RegExp(
  `^${POLITE}(找|查|翻|看看|看一?下|看|打开(?!${ONE})|有没有|有(?=.*[吗?？]$))?(?:我的?)?([^，,。!！?？]{0,20}?${KINDS})${SO_ON}`,
)
/**
 * Without a verb such as 找, a kind word counts as a request only when it stands alone or follows
 * 的, 里 or a measure word like 那条.
 */
const ENDS_WITH_THEM = new RegExp(`(?:^|的|里|[这那][一几]?[篇条张段])${KINDS}$`)
/** 我写过江边吗 · 日记里有没有提到过阿宁 */
const DID =
  /^((?:我|有没有|日记|随记|聊天|记录|照片)[^，,。]{0,10}?)[写记提说拍去聊存见吃看买做](?:到过?|起过?|过)([^，,。]{1,20}?)(吗|没有?|)[?？]*$/
/** 把去年的照片找出来 */
const BRING =
  /^(?:小汐|请|帮我|[，,\s])*把([^，,。]{2,20}?)(?:都|全)?(?:[找翻搜调]出来(?:吧|一下|看看)?|(?:拿?给我|让我)[看听念](?:[看听]|一[眼下遍])?)[。!！]*$/
/** 我记的关于《背影》的笔记，帮我找一下 */
const FIND_LAST = new RegExp(
  `^((?:[^，,。]{2,40}(?=[，,])|[^，,。]{0,30}${KINDS}))[，,]?${POLITE}(?:[找搜查翻看](?:一下|一?[找搜查翻看]|下|出来)|[拿发念](?:出来)?给?我(?:看|听)?|[念读](?:一[遍下]|来听听))(?:吧|[看听]+)?[。!！]*$`,
)
/** 我最近写了什么 · 我昨天干了啥 · 我上个月去哪了 */
const WRITTEN =
  /^我?([^，,。]{0,6}?)的?(?:(日记|随记|笔记)[里中]?面?)?都?(?:[写记干做忙玩](?:了|过|的是?)[些点]?(?:什么|啥)(?:内容|东西)?(?:[呀啊呢]|来着)?|去(?:了|过)?哪[儿里些]?(?:地方)?(?:了|[玩吃逛](?:了|过))?)(?:来着)?[?？]*$/

/** 写昨天的日记 is no search, and neither is a story. What is to come stands among the plans. */
const NO_SEARCH =
  /^(?:[写记删发拍做画加建改]|整理|生成|导出|分享|备份|打印|上传|下载)|[了着]|类似|这样|怎么|安排|日程|计划|要做|待办/
/**
 * The closing + strips several lead-ins in a row. The lookaheads keep words that merely begin
 * alike, so 写作 and 写字 stay whole.
 */
const BEFORE =
  /^(?:我?记得(?=我)|关于|有关|有没有|刚(?:[才刚]|(?=[写记拍]))|写(?![作字文])(?:过的?|的)?|提到过?|写到|[写说讲记]过|说到|我?(?:以前|之前|曾经)?[写拍记存去说提聊](?:过的?|的)|(?:以前|之前|过去|最近|近期|所有|全部)的?|那?[一几那][个张篇次份条段天]|在|我的?)+/
const AFTER =
  /(?<=..)[拍写存记]$|(?:时候)?[写拍记存]?过?(?:的(?:东西|事情?)?|[这那两]个[字词]|里面?|有关|相关|那[天次])$/

const ASK_WHAT = '想找什么？说一个词，或者大概是什么时候。'

/**
 * `said` is the part a row has cut out, while `question` is the wording from the hearing. `usual`
 * gives the kinds to search when none is named. From 去海边的照片和日记, AT_END takes 的照片和日记, which gives
 * photo and diary; 去海边 is left and loses its 去, so the search word is 海边.
 */
export function readSearch(
  said: string,
  { clock, words: question }: Pick<Hearing, 'clock' | 'words'>,
  usual: readonly Kind[] = [],
): Reply | undefined {
  const span = readSpan(said, clock)
  const rest = trim(span?.rest ?? said)
  // 《我的阿勒泰》 is one word.
  const [, book] = /《([^》]+)》/.exec(said) ?? []
  // A kind at the end is preferred to one at the start, as in 日记里 阿宁. The whole match is later cut
  // from the words, along with its 的 or 里.
  const named = AT_END.exec(rest) ?? AT_START.exec(rest)
  const kinds = KIND_WORDS.flatMap(([word, meant]) => (word.test(named?.[1] ?? '') ? meant : []))
  // A title in 《》 replaces the remaining words entirely, so none of the stripping below can damage
  // it.
  const words =
    book ??
    trim(named ? rest.replace(named[0], '') : rest)
      .replace(BEFORE, '')
      .replace(AFTER, '')
      .replace(/(?<=.)我$/, '')
  // Nothing to go by: no word, no span and no kind. A lone 记录 ends here too, as it names no kind.
  if (!words && !span && !kinds.length) return undefined
  const asked = kinds.length ? kinds : usual
  // Spreading 0, an empty string or undefined adds nothing, so a missing filter is left out of the
  // call. The Set drops kinds that two words share: 照片和文件 would give photo twice.
  return does(searchRecords, {
    ...(asked.length && { kinds: [...new Set(asked)] }),
    // 去海边, but not 中医
    ...(words && { words: trim(words.length > 2 ? words.replace(/^[去和跟到]/, '') : words).slice(0, 100) }),
    ...(span && { from: span.from, to: span.to }),
    ...(words && { question: question.slice(0, 100) }),
  })
}

const EDGES = /^[\s，,。、：:；;!！~"“「《]+|[\s，,。、：:；;!！~?？"”」》]+$/g
/**
 * The g flag in EDGES lets a single replace cut both ends.
 */
const trim = (words: string) => words.replace(EDGES, '')

/** 我今天写了什么日记 · 我都记了哪些笔记: they stand before the rows of what is noted. */
export const listWishes: readonly Wish[] = [
  {
    // 把刚才那条随记删了
    heard: new RegExp(
      `^${POLITE}(?:把|删掉?|删除|删了)([^，,。]{0,20}(?:日记|随记|笔记))(?:给?我?删[掉除了]*)?[吧。!！]*$`,
    ),
    // The pattern also fits 把…日记 without any 删, which this check turns away. A real request to
    // delete shows the matching entries, with a text telling the user to delete them by hand.
    lead: (hearing, [said = '', what = '']) =>
      said.includes('删')
        ? { ...readSearch(what, hearing), said: '\n\n写下的东西我不替你删。点开那一条，自己就能删掉。' }
        : undefined,
  },
  {
    // 我上周都记了些啥: bills are meant by those who have nothing else.
    heard: new RegExp(
      `^${POLITE}(?:看一?下|看看|查一?下)?我?([^，,。]{0,6}?)都?[写记][了过][些点]?(?:什么|啥|哪些)(?:东西|内容)?[?？。]*$`,
    ),
    // Only a time, 最近 or nothing may be left before the verb; other words mean the sentence is
    // about something else. The lookup also makes sure that a diary entry or note exists in that
    // span, otherwise the reply is undefined.
    lead(hearing, [, when = '']) {
      const { world, userId, clock } = hearing
      const { from, to, rest } = readSpan(when, clock) ?? { rest: when }
      if (!/^(?:最近)?$/.test(rest)) return undefined
      const hasWritten = ['diary', 'note'].some(
        (kind) => findRecords(world, kind, { userId, origin: '', words: [], from, to }).length,
      )
      return hasWritten ? readSearch(`${when}的日记和随记`, hearing) : undefined
    },
  },
  {
    heard: new RegExp(
      `^${POLITE}([^，,。]{0,8}?)(?:一共|总共|现在|以前|之前|看看|我|都|[写记存拍]过?了?)*有?(?:哪些|什么|啥|几[篇条张]|多少[篇条张]?)(日记|随记|笔记|照片|视频|文件)(?:呢|啊|来着|了)?[?？。]*$`,
    ),
    // An empty `when` leaves a leading 的, which AT_END takes in together with the kind, so 的日记
    // still searches the diary without a stray word.
    lead: (hearing, [, when = '', kind = '']) => readSearch(`${when}的${kind}`, hearing),
  },
  {
    // 帮我看看有没有一个叫预算的文件
    heard: new RegExp(
      `^${POLITE}[^，,。]{0,6}(?:有没有|有个|找个?)一?[个份张篇]?(?:叫|名字?[是叫])([^，,。]{1,12}?)的?(${KINDS})[吗么?？。]*$`,
    ),
    lead: (hearing, [, name = '', kind = '']) => readSearch(`${name}的${kind}`, hearing),
  },
  {
    // 我刚才写的那个呢
    heard: new RegExp(
      `^${POLITE}(?:看看?|找找?)?(?:我)?(刚[才刚]?|今天|昨天|上次)(?:让你|叫你)?[写记存][下的]+(?:[那这]?[个条段篇些]|东西)?(?:呢|在哪[里儿]?|去哪[里儿]?了|看看|给我看看?|还在[吗不]|怎么看|哪[里儿]?看)+[?？。]*$`,
    ),
    // 刚才 and 上次 give no span of their own and become 最近; 今天 and 昨天 are passed on as said.
    lead: (hearing, [, when = '']) => readSearch(`${when.replace(/刚.?|上次/, '最近')}的日记和随记`, hearing),
  },
  {
    // 给我看看我记的所有东西
    heard: new RegExp(
      `^${POLITE}看(?:看|一?下)?我?(?:所有|全部)?[写记][过下]?的(?:所有|全部)?(?:的?东西|内容|记录)[吧。]?$`,
    ),
    lead: (hearing) => readSearch('日记和随记', hearing),
  },
  {
    // 今天日记里都有什么
    heard: new RegExp(
      `^${POLITE}(?:看看)?([^，,。]{0,6}?)的?(日记|随记|笔记)[里中]?面?都?(?:有|是|[写记]了?)些?(?:什么|啥)[呀啊呢]?(?:[，,](?:给我|让我)?[看念读].{0,4})?[?？。]*$`,
    ),
    lead: (hearing, [, when = '', kind = '']) => readSearch(`${when}的${kind}`, hearing),
  },
  {
    // 我都有哪些想法
    heard:
      /^(?:看看|我|都|一共|还|[，,])*(?:[写记存][了过]?|有)(?:哪些|什么|啥|几[个条])(想法|点子|灵感|主意)(?:来着|了)?[?？]*$/,
    lead: (hearing, [, what = '']) => readSearch(`${what}的随记`, hearing),
  },
  {
    // 上个月的日记有几篇
    heard: new RegExp(
      `^${POLITE}([^，,。]{0,8}?)的?(日记|随记|笔记|照片|视频)一?共?有?(?:几|多少)[篇条张个]?[呀啊了?？。]*$`,
    ),
    lead: (hearing, [, when = '', kind = '']) => readSearch(`${when}的${kind}`, hearing),
  },
  {
    // 我今天写日记了没有
    heard: /^我?([^，,。]{0,6}?)有?(?:没有)?[写记]过?了?(日记|随记|笔记)(?:了?(?:没有?|吗|么)|[?？])[?？。]*$/,
    lead: (hearing, [, when = '', kind = '']) => readSearch(`${when}的${kind}`, hearing),
  },
]

export const searchWishes: readonly Wish[] = [
  {
    heard: FIND,
    // Questions about plans, places and hours are left unanswered here. The first hit of findKept
    // decides: if it is a memory, recall() answers, otherwise the records are searched. An empty
    // request gets ASK_WHAT, whose answer a later row searches for.
    lead(hearing, [, what = '']) {
      // Where something lies is told by who has kept it.
      if (
        /安排|日程|计划|要做|[放在搁]了?哪|什么时候|几[号点]/.test(what) ||
        /^[找搜查翻]到.*[点天]/.test(hearing.text)
      )
        return undefined
      // 找下老刘的电话: what is remembered lies in none of the records.
      const [kept] = findKept(hearing.world, hearing.userId, what).found
      if (kept?.kind === 'memory') return does(recall, { question: what })
      return readSearch(what.replace(new RegExp(SO_ON), ''), hearing) ?? says(ASK_WHAT)
    },
  },
  { heard: FIND_LAST, lead: (hearing, [, what = '']) => readSearch(what.replace(/^把/, ''), hearing) },
  { heard: BRING, lead: (hearing, [, what = '']) => readSearch(what, hearing) },
  { heard: WRITTEN, lead: (hearing, [, when = '', kind = '日记和随记']) => readSearch(`${when}的${kind}`, hearing) },
  {
    // 笔记里关于门票的那条 · 随记里有没有鞋带
    heard: new RegExp(
      `^${POLITE}(?:(${KINDS})[里中]面?)?(?:关于|有关|写|提到|有没有)([^，,。]{1,20}?)(的(?:东西|文字|那[条篇张个]|有?[哪几][些篇条]))?[?？]*$`,
    ),
    // Without a place such as 日记里 or an ending such as 的那条, 关于… is too general to count as a
    // search.
    lead: (hearing, [, kind, what = '', isOne]) =>
      kind || isOne ? readSearch(`${what}的${kind ?? '日记和随记'}`, hearing) : undefined,
  },
  { after: ASK_WHAT, lead: (hearing) => readSearch(hearing.text, hearing) },
  {
    heard: DID,
    // 日记里有没有提到过阿宁 splits into 日记里有没有 and 阿宁, and readSearch gets 日记里 阿宁: the diary is the kind, 阿宁
    // the word. A statement with no sign of a question is turned away.
    lead(hearing, [, where = '', what = '', end]) {
      const isQuestion = end || /有没有|是不是/.test(where) || /[?？]$/.test(hearing.text)
      if (!isQuestion || NO_SEARCH.test(what)) return undefined
      return readSearch(`${where.replace(/我|有没有|是不是/g, '')} ${what}`, hearing)
    },
  },
  {
    heard: RECORDS,
    // With a verb or a question, a leading 写 describes the record and is dropped before the
    // NO_SEARCH test. Without either it is an order to write, so 写昨天的日记 is refused.
    lead: (hearing, [said = '', verb, what = '']) =>
      // 有没有写奶奶的日记
      NO_SEARCH.test(verb || /哪|[?？吗呢]$/.test(said) ? what.replace(/^写/, '') : what) ||
      !(verb || ENDS_WITH_THEM.test(what) || (/哪/.test(said) && /[拍写记存]的|的(?:照片|图片)/.test(what)))
        ? undefined
        : readSearch(what, hearing),
  },
  {
    // 怎么导出数据 · 回收站在哪
    heard: /^(?!.*(?:来着|上[次回])).{0,24}(?:怎么|在哪|哪里|哪儿|打开|进入).{0,24}$/,
    lead({ text }) {
      const pages = findAssistantPages(text).map(
        ({ href, label, location }) => `[${label}](${href})，在「${location}」`,
      )
      return pages.length ? says(`去这里：\n\n${pages.map((page) => `- ${page}`).join('\n')}`) : undefined
    },
  },
]
