import { toLocalDateKey } from '@/core/text/dateTexts'
import { plainDigits } from '@/core/text/readNumber'
import type { FinanceCategory, FinanceRecord, FinanceRecordInput, FinanceType } from '@/services/financeApi'

const icons = (list: Record<string, string>): FinanceCategory[] =>
  Object.entries(list).map(([name, icon]) => ({ name, icon }))

/** Used until the server's categories are loaded. */
export const DEFAULT_CATEGORIES: Readonly<Record<FinanceType, FinanceCategory[]>> = {
  expense: icons({
    餐饮: '🍔',
    交通: '🚗',
    购物: '🛍️',
    娱乐: '🎮',
    居住: '🏠',
    医疗: '💊',
    教育: '📚',
    通讯: '📱',
    其他: '💰',
  }),
  income: icons({ 工资: '💰', 兼职: '💼', 投资: '📈', 红包: '🧧', 其他: '💵' }),
}

/** The form's values. The amount is the text as typed. */
export type EntryForm = Omit<FinanceRecordInput, 'amount'> & { amount: string }

export const entryForm = (record?: FinanceRecord): EntryForm => ({
  type: record?.type ?? 'expense',
  amount: record ? String(record.amount) : '',
  category: record?.category ?? '',
  description: record?.description ?? '',
  date: record?.date.slice(0, 10) ?? toLocalDateKey(),
})

/** Returns the bill to save, or an error message for the user. */
export function readEntry(form: EntryForm): FinanceRecordInput | string {
  const typed = plainDigits(form.amount)
  const amount = Number(typed)
  if (!/^\d+(\.\d{1,2})?$/.test(typed) || !Number.isFinite(amount) || amount <= 0)
    return '请输入大于 0、最多两位小数的金额'
  if (!form.category || !form.date) return '请选择分类和日期'
  return { ...form, amount, description: form.description.trim() }
}

export const inputOf = ({ amount, type, category, description = '', date }: FinanceRecord): FinanceRecordInput => ({
  amount,
  type,
  category,
  description: description.trim(),
  date: date.slice(0, 10),
})

/**
 * Applies the user's changes to the server's bill. If the user has chosen another category, the type (income or
 * expense) is taken from the form too. Otherwise, if another device has changed the type, "工资" could become an expense.
 */
export const withChanges = (
  now: FinanceRecord,
  changes: Partial<FinanceRecordInput>,
  { type }: FinanceRecordInput,
): FinanceRecordInput => ({ ...inputOf(now), ...changes, ...(changes.category && { type }) })
