/*
 * Groups bills by the first ten characters of their date and renders one list group for each day.
 * Nothing is sorted here: a `Map` keeps insertion order, so days and bills appear in the order in
 * which the records arrive.
 */
import { formatFullDateLabel } from '@/core/text/dateTexts'
import type { FinanceRecord } from '@/services/financeApi'
import { ListGroup } from '@/ui/page/ListGroup'
import { FinanceRecordRow } from './FinanceRecordRow'

interface DayGroupedRecordsProps {
  records: readonly FinanceRecord[]
  onSelect: (id: string) => void
}

/**
 * `BillList` passes only the bills that it currently shows, so a day may be incomplete until more
 * are shown.
 */
export function DayGroupedRecords({ records, onSelect }: DayGroupedRecordsProps) {
  const days = new Map<string, FinanceRecord[]>()
  for (const record of records) {
    const day = record.date.slice(0, 10)
    days.set(day, [...(days.get(day) ?? []), record])
  }
  return (
    <div className="grid grid-cols-1 gap-5">
      {[...days].map(([day, ofDay]) => (
        <ListGroup key={day} heading={<span className="tabular-nums">{formatFullDateLabel(day) || day}</span>}>
          {ofDay.map((record) => (
            <FinanceRecordRow key={record.id} record={record} onClick={() => onSelect(record.id)} />
          ))}
        </ListGroup>
      ))}
    </div>
  )
}
