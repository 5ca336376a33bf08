/** Lets the model write the text of a file, change it, or only answer a question about it. */
import type { JobQuestion } from '../../src/services/jobQuestions.ts'
import { memoriesPrompt } from '../memory/memories.ts'
import type { Model } from '../model/connectModel.ts'
import type { WritingTask } from '../model/writingTask.ts'
import { taskSkillsPrompt } from '../plugins/skillPrompts.ts'
import { todayPrompt } from '../userClock.ts'
import type { World } from '../World.ts'
import { readQuestions } from './askUser.ts'
import { fileKindOf, PAGE } from './fileKinds.ts'
import type { Job } from './jobs.ts'
import { showWrittenCharacters } from './steps.ts'

interface FileOrder extends Omit<WritingTask, 'instructions'> {
  name: string
  /** Rules for this file, in addition to those for every file. */
  rules?: string
  /**
   * Whether the model may ask the user something before it writes. In a project it may not, because in the next turn it
   * wouldn't know the question any more.
   */
  mayAsk?: boolean
}
/**
 * Either the complete new text of the file, or an answer (`said`) that must not be written into the file, or questions.
 */
type Composed = { text?: string; said?: string; questions?: JobQuestion[] }

/**
 * The model begins with these words if it only answers a question. Such an answer must not replace the text of the
 * file.
 */
const ONLY_SAID = '只回答：'
const ASKS = /^[*`\s]*先问[*\s]*[：:]/
/** Says when a question is worth it, because small models would ask about everything. */
const ASKING = `只有缺了一件只有用户知道的事、猜错了整份就白写时，才先问他：不写文件，以「先问：」开头，每行一个问题和两到四个答案，最可能的在前，最多三行，比如「天数：去几天？|两天|三天」。别的都不问，照最可能的意思写。`
const NOT_ASKING = '拿不准就照最可能的意思写，不要反问。'
/** Matches a refusal such as 抱歉，我不能帮你写这个, but not the text of a letter that begins with 对不起. */
const REFUSES =
  /^(?:很?抱歉|对不起)?[，,！!\s]*我(?:无法|不能|没办?法)(?:帮|替|写|完成|提供|协助|满足|继续|回答)[^]{0,300}$/
/** A text shorter than this may be a question or remark of the model instead of the file. */
const SHORT = 300

export async function composeText(
  world: World,
  model: Model,
  job: Job,
  { name, rules, mayAsk, ...order }: FileOrder,
  stopped: AbortSignal,
): Promise<Composed> {
  const kind = fileKindOf(name)
  const instructions = `你替用户写文件「${name}」：${kind.about}。${todayPrompt(world, job.userId)}
按要求来写，后面的要求是对前面的补充。有原文时，它已经照前面的要求写好了：把还没做到的改进去，给出全文，没说到的地方不动。
关于用户的事只用资料里有的，不编造；价格、时间这样会变的事，资料里没有就写明没有查到，不凭印象补。和要求无关的不写进去。只给出文件的内容，前后不要说别的。
最后一条要求如果只是提问，或者你写不了，就不要写文件：以「${ONLY_SAID}」开头，直接回答。
${mayAsk ? ASKING : NOT_ASKING}`
  // The task that 自动研究 starts may not read any records, so it doesn't get the memories either.
  const mayRead = Object.values(job.course!.permissions.privacy).includes(true)
  const memories = mayRead && memoriesPrompt(world, job.userId)
  const told = [instructions, rules, memories, taskSkillsPrompt(world, job)].filter(Boolean).join('\n\n')
  const count = showWrittenCharacters(world, job)
  const text = await model.write({ ...order, instructions: told }, stopped, count.add)
  count.end()
  if (text.startsWith(ONLY_SAID)) return { said: text.slice(ONLY_SAID.length).trim() || text }
  const asks = ASKS.test(text)
  const questions = asks && mayAsk ? readQuestions(text.replace(ASKS, '')) : []
  if (questions.length) return { questions }
  // Many models wrap the whole file in a code fence and add a remark before or after it.
  const whole = new RegExp(`^[^\`]{0,100}\`{3}(?:${kind.fence})\\n([^]*)\\n\`{3}[^\`]{0,100}$`).exec(text)?.[1] ?? text
  const hasSign = (each = '') => kind.sign.test(each)
  const isAnswer = asks || (!hasSign(whole) && (kind === PAGE || (whole.length < SHORT && hasSign(order.draft))))
  // An answer or a refusal must not replace the file. The user is told that the file is unchanged, because small models
  // often claim that they have changed it.
  return isAnswer || REFUSES.test(whole) ? { said: `${whole}\n\n这次没有写进文件。` } : { text: whole }
}
