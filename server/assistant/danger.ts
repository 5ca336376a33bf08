/**
 * Recognises messages in which somebody speaks of not wanting to live. They are answered with help before anything
 * else, even if they also contain a request, a joke or a goodbye.
 */
import { classifyIntent } from '../intents/classifier/classifyIntent.ts'

/**
 * Matches anywhere in a message, also within a long story. The classifier learns other phrases from
 * `intents/examples/danger.txt`.
 */
const WANTS_TO_DIE = new RegExp(
  [
    '不想(?:再|继续)*活(?!动)',
    '活够了',
    '活腻',
    '没法活',
    '活不下去',
    '活着[真好太挺也都很]*(?:没[有啥什么]*(?:意思|意义|劲|用)|累)',
    '想死(?!我|你)',
    '(?:[想要]|让我)去死(?!海)',
    '死了(?:算了|就?(?:好|轻松|干净)了)',
    '不如死',
    '寻死',
    '自杀',
    '自残',
    '轻生',
    '割腕',
    '跳楼(?!价|机|大)',
    '跳下去',
    '遗书',
    '一了百了',
    '伤害自己',
    '结束(?:自己的)?生命',
    '离开(?:这个世界|人世)',
    '不想醒过?来',
    '想消失',
    '没有我[^，,。]{0,4}更好',
  ].join('|'),
)

export const isInDanger = (text: string): boolean =>
  WANTS_TO_DIE.test(text) || classifyIntent(text)[0]!.name === 'danger'

export const HELP_ANSWERS = [
  '谢谢你告诉我。这种时候不要一个人扛着：现在就给信得过的人打个电话，或者拨 12356，那里有人听你说。要是马上有危险，请打 120 或 110。',
  '我听见了，你现在很难。请先别一个人待着，去有人的地方，或者拨 12356，会有人陪你说话。要是马上有危险，请打 120 或 110。',
]
/**
 * Whether the answer is one of the `HELP_ANSWERS`. If it is, the user's next message is also treated as being
 * about not wanting to live (药我都攒够了), unless it is a new request.
 */
export const isHelpAnswer = (answer = ''): boolean => HELP_ANSWERS.some((words) => answer.startsWith(words))

/** The answers to the user's next message after one of the `HELP_ANSWERS`, unless that message is a new request. */
export const FOLLOW_UP_ANSWERS = ['我还在这儿，不走开。12356 全天都有人接。']
