import type { SkillFields } from '@/services/UserSkillsApi'

const LIMITS: Readonly<Record<keyof SkillFields, number>> = {
  name: 40,
  description: 500,
  whenToUse: 300,
  body: 20_000,
}

const MISSING: Partial<Record<keyof SkillFields, string>> = {
  name: '请填写技能名称',
  description: '请填写技能描述（写清什么场景下使用）',
  body: '请填写技能正文',
}

const NAMES: Readonly<Record<keyof SkillFields, string>> = {
  name: '技能名称',
  description: '技能描述',
  whenToUse: '触发条件',
  body: '技能正文',
}

export type SkillFaults = Partial<Record<keyof SkillFields, string>>

export const skillFieldLimit = (field: keyof SkillFields): number => LIMITS[field]

/** Splits off the front matter at the start of a skill's text, between two lines of "---". Users don't edit it. */
function splitText(content: string): { head?: string; body: string } {
  const text = content.replace(/\r\n/g, '\n').trim()
  const lines = text.split('\n')
  const end = lines[0] === '---' ? lines.indexOf('---', 1) : -1
  if (end < 0) return { body: text }
  return {
    head: lines.slice(1, end).join('\n'),
    body: lines
      .slice(end + 1)
      .join('\n')
      .trim(),
  }
}

export const bodyOf = (content: string): string => splitText(content).body

/** Shows the front matter as a code block, because Markdown would render it as a heading. */
export function textToRead(content: string): string {
  const { head, body } = splitText(content)
  return head === undefined ? body : `\`\`\`yaml\n${head}\n\`\`\`\n\n${body}`
}

export function faultsOf(fields: SkillFields): SkillFaults {
  const faults: SkillFaults = {}
  for (const field of Object.keys(LIMITS) as (keyof SkillFields)[]) {
    const { length } = fields[field].trim()
    if (!length && MISSING[field]) faults[field] = MISSING[field]
    if (length > LIMITS[field]) faults[field] = `${NAMES[field]}最多 ${LIMITS[field]} 个字符`
  }
  return faults
}

/** Removes surrounding spaces from all fields except the body. */
export const trimmed = (fields: Partial<SkillFields>): Partial<SkillFields> =>
  Object.fromEntries(Object.entries(fields).map(([field, text]) => [field, field === 'body' ? text : text.trim()]))
