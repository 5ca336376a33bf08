import type { FinanceRecord, FinanceType } from '@/services/financeApi'

export interface BillFilter {
  type: FinanceType | 'all'
  text: string
}

export const isFiltering = ({ type, text }: BillFilter): boolean => type !== 'all' || text.trim() !== ''

/** Filters by type, and by a text that may be part of the category, note, amount or date. */
export function findBills(records: readonly FinanceRecord[], { type, text }: BillFilter): FinanceRecord[] {
  const wanted = text.trim().toLocaleLowerCase()
  return records.filter(
    (record) =>
      (type === 'all' || record.type === type) &&
      [record.category, record.description ?? '', record.amount, record.date.slice(0, 10)]
        .join(' ')
        .toLocaleLowerCase()
        .includes(wanted),
  )
}
