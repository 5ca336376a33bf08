import { WEEKDAYS } from '@/core/text/dateTexts'
import type { ProposalOperation } from '@/services/ProposalsApi'
import { OPERATION_FIELD_LABELS } from './operationFieldLabels'
import { textOf } from './operationKinds'

interface OperationField {
  name: string
  label: string
  value: string
}

/** Fields that only the server needs. They mean nothing to the user. */
const HIDDEN_PAYLOAD_KEYS = new Set([
  'approved',
  'revision',
  'previousVersionId',
  'approvedState',
  'snapshot',
  'quote',
  'sourceRevision',
  'updatedAt',
  'screenshotIndexes',
  'todoId',
  'billId',
])
/**
 * Fields that are hidden for one type of operation only. In other operations, the same field tells the user which
 * record is meant.
 */
const HIDDEN_OF_TYPE = new Map([
  ['export_app_webpage_html', 'token'],
  ['delete_habit', 'habitId'],
  ['delete_goal', 'goalId'],
])
const FEEDBACK_TYPE_LABELS = new Map([
  ['bug', '问题反馈'],
  ['suggestion', '功能建议'],
  ['other', '其他'],
])
const FREQUENCY_LABELS = new Map([
  ['daily', '每天'],
  ['weekly', '每周'],
  ['monthly', '每月'],
  ['once', '一次性'],
])
/** The weekdays in the order in which they are shown, from Monday to Sunday. Sunday is 0. */
const WEEK = [1, 2, 3, 4, 5, 6, 0]

/** The fields that the user should see before confirming, in the order of the payload. */
export function operationFields({ type, payload = {} }: ProposalOperation): OperationField[] {
  return Object.entries(payload)
    .filter(([name]) => !HIDDEN_PAYLOAD_KEYS.has(name) && HIDDEN_OF_TYPE.get(type) !== name)
    .map(([name, value]) => {
      if (type === 'submit_app_feedback' && name === 'type')
        return { name, label: '反馈类型', value: FEEDBACK_TYPE_LABELS.get(textOf(value)) ?? textOf(value) }
      const isRecordId = name === 'id' && !('name' in payload)
      const label = isRecordId ? '记录 ID' : (OPERATION_FIELD_LABELS.get(name) ?? name)
      return { name, label, value: formatPayloadValue(name, value) }
    })
}

function formatPayloadValue(name: string, value: unknown): string {
  if (name === 'frequency' && typeof value === 'string') return FREQUENCY_LABELS.get(value) ?? value
  if (name === 'daysOfWeek' && Array.isArray(value)) return formatDaysOfWeek(value) || '（未指定）'
  if (name === 'months' && Array.isArray(value)) return formatMonths(value)
  if (name === 'enabled' && typeof value === 'boolean') return value ? '已启用' : '已停用'
  if (value === null || value === undefined || value === '') return '（空）'
  if (typeof value === 'string') return value
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (Array.isArray(value)) {
    if (!value.length) return '无'
    if (value.every((entry) => typeof entry === 'string' || typeof entry === 'number')) return value.join('、')
  }
  return JSON.stringify(value, null, 2)
}

function formatMonths(list: readonly unknown[]): string {
  const months = Array.from({ length: 12 }, (_, at) => at + 1).filter((month) => list.includes(month))
  return months.length % 12 ? `${months.join('、')}月` : '每月'
}

/** Three days or more in a row become "周一至周五". */
export function formatDaysOfWeek(list: readonly unknown[]): string {
  const runs: number[][] = []
  WEEK.forEach((day, at) => {
    if (!list.includes(day)) return
    if (at > 0 && list.includes(WEEK[at - 1])) runs.at(-1)!.push(day)
    else runs.push([day])
  })
  if (runs[0]?.length === 7) return '每天'
  const nameOf = (day: number) => `周${WEEKDAYS[day]}`
  return runs
    .map((run) => (run.length > 2 ? `${nameOf(run[0]!)}至${nameOf(run.at(-1)!)}` : run.map(nameOf).join('、')))
    .join('、')
}
