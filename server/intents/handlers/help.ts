/** Answers questions about 小汐 and the app, and requests that 小汐 can't fulfil. */
import { findAssistantPages } from '../../../src/core/pages/assistantPages.ts'
import { assistantNameOf } from '../../settings/assistantSettings.ts'
import type { MessageContext } from '../MessageContext.ts'
import { textReply, type Reply } from '../Reply.ts'
import { linkFor } from './pageLinks.ts'

type Said = readonly [about: RegExp, said: string, choices?: readonly string[]]

/**
 * Requests that the user can try with a tap. They contain no details such as an amount: 小汐 would save an expense that
 * the user never had.
 */
export const EXAMPLE_REQUESTS = ['设个提醒', '记一笔账', '今天有什么安排']
const HELP = `说一句就好，我会这些：

- **安排**：待办、提醒、今天的计划
- **记下来**：随记、日记、记账、要我长期记住的事
- **找回来**：在日记、照片、文件里搜
- **歇一歇**：冥想、专注、听点声音

拿不准的事我会先问你。`

const OF_ITSELF: readonly Said[] = [
  [/[看听]得?[到见]|告诉|传[出到]|泄|偷/, '不会说出去。你说的都在你自己的账号里，只有登录的人看得到。'],
  [/没[有得]?网|信号|断网|联网/, '没网的时候也能写日记、记待办，连上了会自己补上。跟我说话要有网。'],
  [/[要花]钱|收费|免费/, '跟我说话不收钱。'],
  [/丢|换了?手机/, '东西都在你的账号里。换了手机，登录同一个账号就回来了。'],
  [/语音|打字|听得?懂|方言/, '打字就行，不明白的我会直说。'],
  [
    /[改换取起]个?(?:新|名)|名字?[改换]|叫(?![我人]|什么|啥)/,
    '我是小汐。想给我换个名字，去[管家设置](/assistant-settings)里改。',
  ],
  [
    /谁|真人|机器|几岁|多大|男|名字|介绍/,
    '我是小汐，住在岚汐记里，帮你记事、找东西、安排每一天。我不是真人，不懂的事会直说。',
  ],
]

/**
 * Answers questions about 小汐. A question about a page of the app, such as 回收站在哪, is answered with a link to it.
 */
export function handleAbilities({ world, userId, text }: MessageContext): Reply {
  const [, said] = OF_ITSELF.find(([about]) => about.test(text)) ?? []
  // The user may have given 小汐 another name.
  if (said) return textReply(said.replace('小汐', () => assistantNameOf(world, userId)))
  const [page] = findAssistantPages(text)
  if (page) return textReply(`在[${page.label}](${page.href})里，从「${page.location}」进去。`)
  const link = linkFor(text)
  if (link) return textReply(`去${link}里看看。`)
  return { said: HELP, question: '试试看：', choices: EXAMPLE_REQUESTS }
}

/** Answers to requests that 小汐 can't fulfil, with what may help instead. */
const CANNOT: readonly Said[] = [
  [
    /天气|[下带][雨雪伞]|几度|冷|热/,
    '天气我查不到，我连不上外面的网。怕忘了带伞的话，我可以提醒你。',
    ['明天早上八点提醒我带伞'],
  ],
  [/新闻|股|油价|快递到|附近|搜|查/, '外面的消息我看不到，不能乱说。你自己记下的事，我倒是都能帮你找。'],
  [/歌|音乐|故事|笑话|戏|电影/, '这个我不会，能放的是雨声、海浪这样的声音。', ['放点雨声', '放点海浪声']],
  [/写|翻译|作业|题/, '替你写文章、做题我还不会。要点可以先说给我，我记进随记。'],
  [/怎么|咋|什么|啥|哪|几|多|[吗?？]$/, '这个我答不上来，说错了反而误事。'],
  [/订|买|点|发|打|交|充|转/, '这件事我替不了你。怕忘的话，告诉我几点，我来提醒你。'],
]

export function handleUnsupported({ text }: MessageContext): Reply {
  // 小汐 can't create a group, for example, but links to the page where the user can: 建一个群叫家人
  const link = /建(?!议)/.test(text) && linkFor(text)
  if (link) return textReply(`这个要你自己来，在${link}里就能办。`)
  const [, said = '这件事我还不会，什么也没有做。', choices = EXAMPLE_REQUESTS] =
    CANNOT.find(([about]) => about.test(text)) ?? []
  return textReply(said, choices)
}

export const handleFontSize = (): Reply => textReply('字的大小在[主题与排版](/profile/theme)里调。')
