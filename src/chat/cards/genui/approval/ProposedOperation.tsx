import { useToday } from '@/core/activity/useToday'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import type { ProposalOperation } from '@/services/ProposalsApi'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { isTodoCreation, textOf } from './operationKinds'
import { OperationPayloadList } from './OperationPayloadList'

const NO_SUMMARY = '（未提供操作摘要）'

/** One operation of a proposal, with its details. */
export function ProposedOperation({ operation }: { operation: ProposalOperation }) {
  const today = useToday()
  const { type, summary, payload } = operation
  if (isTodoCreation(operation))
    return (
      <p className="flex items-baseline gap-2">
        <StatusBadge tone="soft">新建待办</StatusBadge>
        <span className="min-w-0 wrap-anywhere">{summary || describeTodo(payload, today) || NO_SUMMARY}</span>
      </p>
    )
  return (
    <div className="flex flex-col gap-1.5">
      <p className="font-semibold wrap-anywhere">{summary || type || NO_SUMMARY}</p>
      <OperationPayloadList operation={operation} />
    </div>
  )
}

function describeTodo({ title, date }: Record<string, unknown> = {}, today: string): string {
  const day = textOf(date)
  const label = /^\d{4}-\d{2}-\d{2}$/.test(day) ? formatDateKeyLabel(day, today) : day
  return [textOf(title), label].filter(Boolean).join(' · ')
}
