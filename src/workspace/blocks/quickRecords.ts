/** Records that one press writes, as counters and timers do. */
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { WorkspaceValues } from '@/services/workspaceRecords'
import type { DatasetRecords } from './useDatasetRecords'

interface QuickValues {
  title: string
  amount: number
  moment: Date
}

/** What a press alone writes down: how much, when, and in whose name. */
export function quickValues({ numberField, dateField, dataset }: DatasetRecords, made: QuickValues): WorkspaceValues {
  const text = dataset.fields.find(({ type }) => type === 'text')
  return {
    ...(numberField && { [numberField.id]: made.amount }),
    ...(dateField && {
      [dateField.id]: dateField.type === 'date' ? toLocalDateKey(made.moment) : made.moment.toISOString(),
    }),
    ...(text && { [text.id]: made.title }),
  }
}
