/**
 * 小汐's answer if there is nothing to do: a few kind words if the user is just talking, otherwise the remark that
 * nothing was done.
 */
import { classifyIntent } from '../intents/classifier/classifyIntent.ts'
import { EXAMPLE_REQUESTS } from '../intents/handlers/help.ts'
import { linkFor } from '../intents/handlers/pageLinks.ts'
import type { Reply } from '../intents/Reply.ts'
import { FOLLOW_UP_ANSWERS, HELP_ANSWERS, isHelpAnswer, isInDanger } from './danger.ts'

const NOT_UNDERSTOOD = ['这句我没听懂，什么也没有做。', '这句我没弄明白，所以先没动。']
/**
 * Answers to a message that says that something is done, if no open todo matches it. The todo may already be ticked
 * off, or the message may be just talk, so these answers suit both.
 */
const IS_DONE = ['嗯，知道了。没有要打勾的待办，我就没动什么。', '好，听你说了。没找到要打勾的待办，什么也没有动。']
const IS_UNKNOWN = ['没有找到你说的这一件，什么也没有动。', '这一件我没找到，所以先没动。']
/** Answers to pictures and files. */
const UNREAD = [
  '收到了，只是里面的内容我还不懂。要记什么、办什么，写一句给我就好。',
  '收到了。里面是什么我还不懂，你写给我，我来记、来办。',
]

/**
 * Matches polite phrases at the end of a message only: in the middle of a story, somebody else may be saying thanks.
 */
const manners = (words: string) =>
  new RegExp(
    `(?:^|[，,。！!？?~\\s])(?:[那我先就去要真太嗯]|好的?|小汐)*(?:${words})(?:[你您啦了吧呀啊哦。！!？?~～\\s]|小汐)*$`,
    'i',
  )

const wants = (words: string) => new RegExp(`^(?:小汐|[你来快再想求和跟我，,\\s]|能不能|可以)*(?:${words})`)

const GOODBYE = manners('再见|拜拜|回头见|明天见|先这样|(?:去|先)忙|先[走撤挂]|挂电话')
export const isGoodbye = (text: string): boolean => GOODBYE.test(text)

type KindWords = readonly [about: RegExp, said: readonly string[], suggestions?: string[]]

/**
 * The first entry whose pattern matches is used. All answers also suit a user who talks about somebody else, and none
 * gives advice.
 */
const SMALL_TALK: readonly KindWords[] = [
  [manners('晚安|睡觉?'), ['晚安，做个好梦。', '晚安，明天见。', '好，安心睡吧。']],
  [manners('谢谢?|多谢|感谢|辛苦'), ['不客气。', '不用谢，有事随时叫我。', '能帮上忙就好。']],
  [GOODBYE, ['好，回头见。', '去忙吧，我在这儿。']],
  [manners('对不起|抱歉|不好意思'), ['没关系。', '没事，别放在心上。']],
  [
    manners('你好|您好|在吗|在不在|嗨|哈[喽啰]|hi|hello|早|早安|早上好|[中下]午好|晚上好|小汐'),
    ['你好，我在。今天过得怎么样？', '在呢，你说。'],
    ['今天有什么安排', '你能做什么'],
  ],
  [manners('[嗯哦行好]|可以|知道|明白|没事|ok'), ['嗯，我在。', '好，想到什么随时说。', '嗯嗯。', '好。']],
  [
    /难过|难受|伤心|委屈|想哭|孤[单独]|失[落望恋]|绝望|崩溃|心[酸碎寒堵]|去世|分手|气死|不(?:开心|高兴)|心情(?:不(?![错坏])|好?差)|吵架|[好很]烦|有点烦|我[^，,。]{0,6}(?:没用|失败|不配|差劲)/,
    ['听得出来，你心里不平静。我在这儿。', '我陪着你，想说多少说多少。', '这样的时候，不容易。慢慢说。'],
  ],
  [
    wants('陪陪?我|抱抱|聊聊|聊天吧?$|说说话|说会儿话'),
    ['我在，不走。从哪儿说起都行。', '我陪着你。想说就说，不说也行。'],
  ],
  [
    wants('(?:夸|鼓励|安慰|表扬)[^，,。]{0,4}我'),
    ['你一件一件做到今天，很不容易。', '肯来讨一句好话，说明你懂得疼自己。'],
  ],
  [
    /^你(?:怎么|为什么|咋)[没不又老]|你(?:怎么)?[真好太是这][^，,。]{0,3}(?:笨|傻|蠢|差|烂|没用)/,
    ['对不起，这次没帮上你。想让我记着的事，带上时间再说一遍就好。', '是我没做好。换个短一点的说法，我再试一次。'],
  ],
  [
    /^你(?![说看觉]).*(?:[?？]|[吗么])$/,
    ['我不是真人，这些没有经历过。你说的，我都认真听。', '我不是真人。说说你吧。'],
  ],
  [
    /焦虑|紧张|担心|害怕|心慌|发慌|着急|压力|不安|睡不着|失眠/,
    ['心里装着事，是很难安稳。我在听。', '这种没着没落的感觉很磨人。', '会这样，是因为在乎。', '我陪你待一会儿。'],
    ['推荐一段睡前冥想', '放点雨声'],
  ],
  [
    /(?<![积拖不])累(?![计积])|困|加班|熬夜/,
    ['辛苦了，真不轻松。', '听着就累，辛苦了。'],
    ['来一套肩颈放松', '放点雨声'],
  ],
  [
    /[?？吗么]$|怎么办|为什么|你觉得/,
    ['这个我说不准，不想随口哄你。', '我也没有答案。愿意的话，多跟我说说。', '这个我不敢乱说。'],
  ],
  [
    /生病|病了|发烧|感冒|咳嗽|住院|不舒服|(?<![心不])[疼痛]/,
    ['真是遭罪了。盼着早点好起来。', '身上不舒服，什么都难。愿明天好一些。'],
  ],
  [/开心|高兴|快乐|幸福|太[好棒]了/, ['真好，替你高兴。', '听着就高兴。', '真好，愿这样的日子多一些。']],
]

const LISTENING = [
  '嗯，我听着呢。',
  '谢谢你讲给我听。',
  '原来是这样。',
  '我在听，你慢慢说。',
  '好，我都听着。',
  '想接着说的话，我在。',
  '这样啊。',
  '你说的，我都听进去了。',
]

/** Only the last characters of a message are matched, because the main point of a story comes at its end. */
const LAST_LETTERS = 20

interface Answer extends Reply {
  said: string
  /** Replies that the user can send with a tap. Each of them leads to an action. */
  suggestions?: string[]
}

/**
 * `answers` has 小汐's earlier answers, latest first. An answer that it hasn't given yet is preferred, then the one
 * given longest ago. `hasFiles` says whether photos, videos or documents were sent with the text.
 */
export function fallbackAnswer(text: string, answers: readonly string[], hasFiles = false): Answer {
  const saidAt = (words: string) => answers.findIndex((answer) => answer.startsWith(words))
  const pick = (all: readonly string[]) =>
    all.find((words) => saidAt(words) < 0) ?? [...all].sort((a, b) => saidAt(b) - saidAt(a))[0]!

  if (isInDanger(text)) return { said: pick(HELP_ANSWERS) }
  if (isHelpAnswer(answers[0])) return { said: pick(FOLLOW_UP_ANSWERS) }
  if (!text.trim()) return { said: pick(UNREAD) }
  const intent = classifyIntent(text)[0]!.name
  if (intent === 'done') return { said: pick(IS_DONE) }
  const link = intent === 'changeOrCancel' && linkFor(text)
  if (link) return { said: `这个我动不了，要改就去${link}。` }
  if (intent === 'changeOrCancel' || intent === 'billCorrection')
    return { said: pick(IS_UNKNOWN), choices: ['待办都有啥'] }
  if (intent !== 'smallTalk' && hasFiles) return { said: pick(UNREAD) }
  if (intent !== 'smallTalk') return { said: pick(NOT_UNDERSTOOD), choices: EXAMPLE_REQUESTS }
  const end = text.trim().slice(-LAST_LETTERS)
  const [, said, suggestions] = SMALL_TALK.find(([about]) => about.test(end)) ?? [undefined, LISTENING]
  return { said: pick(said), suggestions }
}

/** 小汐's answers among the messages, latest first. */
export const answersIn = (messages: readonly { role: string; content?: string }[]): string[] =>
  messages.flatMap(({ role, content = '' }) => (role === 'assistant' ? [content] : [])).reverse()
