/** The ideas that the app offers at its composers, as they stand or filled in, and what people say instead of them. */
import { isTold, KEEP_STORY } from '../assistant/answerTo.ts'
import { quoted } from '../steward/wording.ts'
import { writeJotting } from '../tools/diaryTools.ts'
import { proposeDriveOrder } from '../tools/driveTools.ts'
import {
  insightOf,
  tellActiveDomain,
  tellChange,
  tellConnection,
  tellInsight,
  tellMilestones,
} from '../tools/starTools.ts'
import { reviewProject, reviewTask } from '../tools/workTools.ts'
import { readSearch } from './searchWishes.ts'
import { does, says, type Reply, type Wish } from './Wish.ts'

/**
 * Answers the prompts offered by the app, whether sent as they stand or completed by the user.
 * Many patterns capture what follows 是： and pass it to a tool; where a file or a topic is lacking,
 * ASK_FILE or ASK_CHANGE is asked, and an `after` entry takes the answer. The other entries lead
 * straight to a tool without any detail.
 */
const ASK_FILE = '好，找哪一份？文件名、里面的内容，或者哪天上传的，记得一点就行。'
const ASK_CHANGE = '想回看哪件事？说一个词就行，比如「跑步」。'
const FILES = ['attachment', 'photo', 'video', 'webpage'] as const

/**
 * Serves both the completed prompt and the answer to ASK_CHANGE. Closing marks are cut first, so a
 * lone 。 counts as nothing told and the question is put again.
 */
function change(told: string): Reply {
  const about = told.replace(/[。.!！\s]+$/, '').trim()
  return about ? does(tellChange, { about }) : says(ASK_CHANGE)
}

export const ideaWishes: readonly Wish[] = [
  {
    // What was just told.
    heard: new RegExp(`^(?:好的?[，,]?)?${KEEP_STORY}吧?[。!！]*$`),
    // The story to keep is the latest earlier message, not the current one. If there is none or
    // isTold rejects it, nothing is written.
    lead: ({ earlier: [content] }) => (content && isTold(content) ? does(writeJotting, { content }) : undefined),
  },
  {
    heard: /找一份网盘文件[^]*?是：([^]*)$/,
    // An unfinished prompt still shows the wish for a file, so it leads to a question. The entry
    // after ASK_FILE has no such fallback: an answer that is no search is left alone.
    lead: (hearing, [, told = '']) => readSearch(told, hearing, FILES) ?? says(ASK_FILE),
  },
  { after: ASK_FILE, lead: (hearing) => readSearch(hearing.text, hearing, FILES) },
  {
    heard: /归档建议|^(?:请|帮我|小汐|[，,\s])*(?:整理|收拾)(?:一下|下)?(?:我的)?(?:网盘|文件|最近上传的文件)/,
    lead: () => does(proposeDriveOrder, {}),
  },
  { heard: /验收[^]{0,10}任务|云任务(?:都)?(?:做完|完成|怎么样|好)了?[吗没?？]/, lead: () => does(reviewTask, {}) },
  {
    heard: /继续推进一个工作区项目[^]*项目是：([^]*)$/,
    // A prompt sent without a name gives an empty input and not a blank name.
    lead: (_, [, name = '']) => does(reviewProject, name.trim() ? { name } : {}),
  },
  {
    heard: /^(.{0,20}?)的?项目(?:做到哪|进展|进度|怎么样)/,
    lead: (_, [, name = '']) => does(reviewProject, name ? { name } : {}),
  },
  { heard: /哪片星域最(?:近)?[^]{0,4}活跃/, lead: () => does(tellActiveDomain, {}) },
  { heard: /(?:两个?|两片)?星域[^]{0,6}联系/, lead: () => does(tellConnection, {}) },
  {
    heard: /最近一个月的轨迹|(?:看看|回看|回顾)[^]{0,6}(?:星轨|成长轨迹|里程碑)/,
    lead: () => does(tellMilestones, {}),
  },
  {
    heard: /沿着轨迹回顾一件事[^]*是：([^]*)$/,
    lead: (_, [, about = '']) => change(about),
  },
  { after: ASK_CHANGE, lead: ({ text }) => change(text) },
  {
    heard: /星图洞察里选一个/,
    lead({ world, userId }) {
      const { star } = insightOf(world, userId)
      // With no star to point to, the insight is told without a suggestion.
      if (!star) return does(tellInsight, {})
      // A choice holds few letters.
      const name = star.name.slice(0, 12)
      // The sentence bears the full name, the choices the shortened one. Both choices are complete
      // reminder requests.
      return {
        said: `最近的洞察里，${quoted(star.name)}最亮。这周给它留半小时就好，挑一天，我来提醒你。`,
        choices: [`周六上午十点提醒我${name}`, `明天晚上八点提醒我${name}`],
        question: '哪天合适？',
      }
    },
  },
  { heard: /(?:解释|看看|说说|讲讲|最近)[^]{0,10}星图洞察/, lead: () => does(tellInsight, {}) },
]
