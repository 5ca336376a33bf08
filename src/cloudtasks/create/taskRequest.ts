import { buildMgSkillBlock, type MgSkillConfig } from './mgAnimation'

const MAX_TITLE_LENGTH = 24
const TITLES: Readonly<Partial<Record<string, string>>> = { image: '图片任务', video: '视频任务' }

/** The first line that contains text, without list and heading marks; otherwise a name for the first attachment. */
export function deriveTaskTitle(content: string, attachments: readonly { type: string }[]): string {
  const line = content
    .split(/\r\n|[\r\n]/)
    .map((each) => each.replace(/^[#>*\-\s]+/, '').trim())
    .find(Boolean)
  if (line) return line.length > MAX_TITLE_LENGTH ? `${line.slice(0, MAX_TITLE_LENGTH)}…` : line
  const [first] = attachments
  return first ? (TITLES[first.type] ?? '文件任务') : '云任务'
}

export function taskPrompt(content: string, skill: MgSkillConfig | undefined): string {
  const words = content.trim() || '请基于我发送的参考素材完成任务。'
  return skill ? `${words}\n\n${buildMgSkillBlock(skill)}` : words
}
