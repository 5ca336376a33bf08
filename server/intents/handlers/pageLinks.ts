/** Links to the pages on which the user can see and change what 小汐 can't change from the chat. */
import { findAssistantPages } from '../../../src/core/pages/assistantPages.ts'

/** `how` says how the user changes and deletes texts there. */
const PLACES: readonly [what: RegExp, link: string, how?: string][] = [
  [/(?<!生)日记/, '[日记](/notes?seg=diary)', '点开它'],
  [/随记/, '[随记](/notes?seg=timeline)', '按住它，或者点右键'],
  [/记忆|(?<!别)忘[掉了]|别再?记/, '[长期记忆](/notes?seg=ai-memory)', '找到它'],
  [/文件|照片|相片|图片|视频/, '[网盘](/notes?seg=assets)'],
  [/网页/, '[我的网页](/pages)'],
  [/项目/, '[工作区](/goals?seg=tasks&taskview=projects)'],
  [/群/, '[群组](/groups)'],
  [/星[图域星]|[颗个]星/, '[星图](/profile/graph?seg=domain)'],
  [/页面|工作台/, '[工作台](/custom)'],
  [/技能/, '[技能](/skills)'],
  [/主题|皮肤/, '[主题与排版](/profile/theme)'],
  [/训练|课程/, '[训练](/workout)'],
  [/冥想/, '[正念冥想](/mindfulness)'],
]
const placeIn = (text: string) => PLACES.find(([what]) => what.test(text))

/** How to change a record that a message names: 把这个主题改名叫春天 */
export function explainChange(text: string): string | undefined {
  const [, link, how] = placeIn(text) ?? []
  return how ? `这个我动不了。在${link}里${how}，就能改、能删。` : link && `这个我动不了，要改就去${link}。`
}

/** A link to the page that a message is about: 怎么上传文件 */
export function linkFor(text: string): string | undefined {
  const [page] = findAssistantPages(text)
  return page ? `[${page.label}](${page.href})` : placeIn(text)?.[1]
}
