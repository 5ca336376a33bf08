/** Records that counters and timers create with one click, without a form. */
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { WorkspaceValues } from '@/services/workspaceRecords'
import type { DatasetRecords } from './useDatasetRecords'

interface QuickValues {
  title: string
  amount: number
  moment: Date
}

/** The field values of a record made with one click: amount, time and the block's title. */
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
