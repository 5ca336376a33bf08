import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { Toaster, toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { changesToSend } from '@/services/changedFields'
import { financeApi, readAllRecords, type FinanceRecord, type FinanceRecordInput } from '@/services/financeApi'
import { createTestServer } from '../../../server/testServer'
import { FinanceBillsPage } from './bills/FinanceBillsPage'
import { findBills } from './bills/findBills'
import { sumDay } from './day/sumDay'
import { entryForm, inputOf, readEntry, withChanges } from './entry/entryForm'
import { FinanceEntryPage } from './entry/FinanceEntryPage'
import { FinanceStatisticsPage } from './statistics/FinanceStatisticsPage'

const server = createTestServer()
let phone = 13500020000
let userId = ''
const asked: string[] = []

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 12, 21) })
  const { token, user } = await server.signIn(String((phone += 1)))
  userId = user.id
  localStorage.setItem('userId', user.id)
  apiClient.setToken(token)
  asked.length = 0
  vi.stubGlobal('fetch', (input: string | URL, init?: RequestInit) => {
    asked.push(String(input))
    return server.fetch(input, init)
  })
})
afterEach(() => {
  toast.dismiss()
  server.dispose()
  vi.restoreAllMocks()
  vi.useRealTimers()
  window.history.replaceState(null, '', '/')
})

const bill = (fields: Partial<FinanceRecord> = {}) =>
  server.world.records
    .table('financeRecords')
    .insert(userId, { type: 'expense', amount: 48.5, category: '餐饮', date: '2026-03-12', ...fields })

test.each<[typed: string, amount: number | undefined]>([
  ['12', 12],
  ['12.5', 12.5],
  ['012.5', 12.5],
  ...['0', '0.00', '12.', '.5', '12.345', '-3', '1e3', ' 12', '1,200'].map((typed): [string, undefined] => [
    typed,
    undefined,
  ]),
  ['１２。５', 12.5],
])('the amount %j is read as %s', (typed, amount) => {
  const read = readEntry({ ...entryForm(), amount: typed, category: '餐饮' })
  expect(typeof read === 'string' ? undefined : read.amount).toBe(amount)
})

test('a failed save keeps every field, and the retry saves only one bill, with the latest values', async () => {
  window.history.replaceState(null, '', '/p/finance/create?from=memory')
  render(
    <>
      <FinanceEntryPage />
      <Toaster />
    </>,
  )
  const amount = screen.getByLabelText<HTMLInputElement>('金额')
  fireEvent.change(amount, { target: { value: '48.5' } })
  fireEvent.click(screen.getByRole('button', { name: '餐饮' }))
  // The server saves the bill, but the responses to the request and to its automatic retry are lost.
  server.fail({ path: '/finance/records', method: 'POST', drop: true, applied: true, times: 2 })
  const save = screen.getByRole('button', { name: '保存账单' })
  fireEvent.click(save)
  expect(await screen.findByText(/可能已经完成/)).toBeTruthy()
  expect(amount.value).toBe('48.5')
  await waitFor(() => expect(save).toHaveProperty('disabled', false))
  fireEvent.change(amount, { target: { value: '58.5' } })
  fireEvent.click(save)
  fireEvent.click(save)
  expect(await screen.findByText('已记下这一笔')).toBeTruthy()
  expect(window.location.search).toBe('?seg=finance')
  expect(server.records('financeRecords', userId)).toMatchObject([{ amount: 58.5 }])
})

test('a new bill that fails while the next one is being entered is kept, even if the next one is saved', async () => {
  window.history.replaceState(null, '', '/p/finance/create')
  const save = (amount: string) => {
    const page = render(<FinanceEntryPage />)
    fireEvent.change(screen.getByLabelText('金额'), { target: { value: amount } })
    fireEvent.click(screen.getByRole('button', { name: '餐饮' }))
    return { ...page, press: () => fireEvent.click(screen.getByRole('button', { name: '保存账单' })) }
  }
  const lift = server.fail({ path: '/finance/records', method: 'POST', status: 503, delay: 60 })
  const complaint = vi.spyOn(toast, 'error')
  const first = save('23.5')
  first.press()
  first.unmount()
  const second = save('7')
  await waitFor(() => expect(complaint).toHaveBeenCalledWith(expect.stringContaining('内容已保留')))
  lift()
  second.press()
  await waitFor(() => expect(server.records('financeRecords', userId)).toHaveLength(1))
  second.unmount()
  render(<FinanceEntryPage />)
  expect(screen.getByLabelText<HTMLInputElement>('金额').value).toBe('23.5')
})

test('a new bill that is refused after its page was closed is filled into the next form', async () => {
  window.history.replaceState(null, '', '/p/finance/create')
  const { unmount } = render(<FinanceEntryPage />)
  fireEvent.change(screen.getByLabelText('金额'), { target: { value: '23.5' } })
  fireEvent.click(screen.getByRole('button', { name: '餐饮' }))
  const lift = server.fail({ path: '/finance/records', method: 'POST', status: 503 })
  const complaint = vi.spyOn(toast, 'error')
  fireEvent.click(screen.getByRole('button', { name: '保存账单' }))
  unmount()
  await waitFor(() => expect(complaint).toHaveBeenCalledWith(expect.stringContaining('内容已保留')))
  lift()
  render(<FinanceEntryPage />)
  expect(screen.getByLabelText<HTMLInputElement>('金额').value).toBe('23.5')
  fireEvent.click(screen.getByRole('button', { name: '保存账单' }))
  await waitFor(() => expect(server.records('financeRecords', userId)).toMatchObject([{ amount: 23.5 }]))
})

test('a failed change of a bill is back in its form when that is opened again, together with changes from another device', async () => {
  const { id } = bill()
  window.history.replaceState(null, '', `/p/finance/create?id=${id}`)
  const { unmount } = render(<FinanceEntryPage />)
  fireEvent.change(await screen.findByLabelText('备注'), { target: { value: '和小林的早饭' } })
  const lift = server.fail({ path: '/finance/records', method: 'PUT', status: 503 })
  const complaint = vi.spyOn(toast, 'error')
  fireEvent.click(screen.getByRole('button', { name: '保存修改' }))
  unmount()
  await waitFor(() => expect(complaint).toHaveBeenCalledWith(expect.stringContaining('内容已保留')))
  lift()
  await financeApi.updateRecord(id, { ...inputOf(await financeApi.getRecord(id)), amount: 50 })
  render(<FinanceEntryPage />)
  expect(await screen.findByLabelText<HTMLInputElement>('备注')).toHaveProperty('value', '和小林的早饭')
  fireEvent.click(screen.getByRole('button', { name: '保存修改' }))
  await waitFor(() =>
    expect(server.records('financeRecords', userId)).toMatchObject([{ amount: 50, description: '和小林的早饭' }]),
  )
})

test('a bill that another device has changed is not overwritten with an older copy if it cannot be reloaded', async () => {
  const known = bill()
  const { id } = known
  window.history.replaceState(null, '', `/p/finance/create?id=${id}`)
  render(<FinanceEntryPage />)
  fireEvent.change(await screen.findByLabelText('备注'), { target: { value: '和小林的早饭' } })
  server.world.records.table('financeRecords').update(known, { amount: 84.5 })
  server.fail({ path: `/finance/records/${id}`, method: 'GET', drop: true, times: 3 })
  const complaint = vi.spyOn(toast, 'error')
  const save = screen.getByRole('button', { name: '保存修改' })
  fireEvent.click(save)
  await waitFor(() => expect(complaint).toHaveBeenCalledWith(expect.stringContaining('内容已保留')))
  await waitFor(() => expect(save).toHaveProperty('disabled', false))
  fireEvent.click(save)
  await waitFor(() =>
    expect(server.records('financeRecords', userId)).toMatchObject([{ amount: 84.5, description: '和小林的早饭' }]),
  )
})

test('a bill is not requested a second time if the server hangs', async () => {
  const { id } = bill()
  window.history.replaceState(null, '', `/p/finance/create?id=${id}`)
  render(<FinanceEntryPage />)
  fireEvent.change(await screen.findByLabelText('备注'), { target: { value: '和小林的早饭' } })
  server.fail({ path: `/finance/records/${id}`, method: 'GET', delay: 50, drop: true, times: 1 })
  const complaint = vi.spyOn(toast, 'error')
  fireEvent.click(screen.getByRole('button', { name: '保存修改' }))
  vi.setSystemTime(Date.now() + 60_000)
  await waitFor(() => expect(complaint).toHaveBeenCalledWith(expect.stringContaining('内容已保留')))
  vi.useRealTimers()
})

test('changing the amount keeps the note that another device has written in the meantime', () => {
  const before: FinanceRecord = {
    id: 'a',
    type: 'expense',
    amount: 9,
    category: '餐饮',
    date: '2026-03-12T00:00:00.000Z',
  }
  const input = readEntry({ ...entryForm(before), amount: '12' }) as FinanceRecordInput
  const changesOf = changesToSend<FinanceRecordInput>(inputOf(before))
  const there = { ...before, description: '咖啡' }
  expect(withChanges(there, changesOf(input), input)).toMatchObject({ amount: 12, description: '咖啡' })
  // If the response to this save is lost and the user enters the old amount again, that amount must be sent: the server
  // may have saved the 12.
  const putBack = { ...input, amount: 9 }
  expect(withChanges({ ...there, amount: 12 }, changesOf(putBack), putBack)).toMatchObject({ amount: 9 })
})

test('250 bills are loaded with three requests, and only thirty rows are drawn', async () => {
  for (let at = 0; at < 250; at++) bill({ date: `2026-0${1 + (at % 3)}-10` })
  render(<FinanceBillsPage />)
  expect((await screen.findByText(/共 250 笔/)).textContent).toBe('共 250 笔记录')
  // A bill saved by an earlier test may make the app load this list twice. So the test counts different URLs, not
  // requests.
  expect(new Set(asked.filter((url) => url.includes('/finance/records'))).size).toBe(3)
  expect(screen.getAllByRole('button', { name: /−¥48\.50/ })).toHaveLength(30)
  fireEvent.change(screen.getByLabelText('搜索全部账单'), { target: { value: '2026-01' } })
  expect(screen.getByText(/匹配记录/).textContent).toBe('共 84 笔匹配记录')
})

test('bills are found by category, note, amount and date', () => {
  const record = { id: '1', type: 'expense', amount: 48.5, category: '餐饮', description: 'Latte', date: '2024-03-01' }
  const found = (text: string) => findBills([record as FinanceRecord], { type: 'all', text }).length
  expect(['餐', '48.5', '2024-03', 'LATTE ', '交通'].map(found)).toEqual([1, 1, 1, 1, 0])
})

test('the sums of a day have no rounding errors', () => {
  const spent = (category: string, amount: number) => ({ type: 'expense', category, amount }) as FinanceRecord
  const day = sumDay([spent('交通', 0.1), spent('餐饮', 0.3), spent('交通', 0.2)])
  expect(day).toMatchObject({ expense: 0.6, net: -0.6 })
  expect(day.categories.map(({ category, amount }) => [category, amount])).toEqual([
    ['交通', 0.3],
    ['餐饮', 0.3],
  ])
})

test('a late response for one month is not shown for another month', async () => {
  bill({ amount: 31, date: '2026-03-05' })
  bill({ amount: 28, date: '2026-02-05' })
  server.fail({ path: '/finance/statistics', delay: 300, times: 1 })
  render(<FinanceStatisticsPage />)
  fireEvent.click(screen.getByRole('button', { name: '上个月' }))
  await screen.findAllByText('−¥28.00')
  await new Promise((resolve) => setTimeout(resolve, 400))
  expect(screen.queryByText('−¥31.00')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: '下个月' }))
  await screen.findAllByText('−¥31.00')
  expect(screen.getByRole('button', { name: '下个月' })).toHaveProperty('disabled', true)
})

test('a day that was opened before is available offline, and other data reports that it is not', async () => {
  bill()
  const day = { startDate: '2026-03-12T00:00:00.000Z', endDate: '2026-03-12T23:59:59.999Z' }
  expect(await readAllRecords(day)).toHaveLength(1)
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  expect(await readAllRecords(day)).toHaveLength(1)
  await expect(financeApi.getStatistics({ period: 'year' })).rejects.toThrow('网络不可用，且无本地缓存')
})

test('many pages of bills are loaded in parallel, complete and in order, even if a bill is added during loading', async () => {
  const amounts = Array.from({ length: 251 }, (_, at) => at + 1)
  for (const amount of amounts.slice(0, -1)) bill({ amount })
  let [open, most] = [0, 0]
  vi.stubGlobal('fetch', async (input: string | URL, init?: RequestInit) => {
    most = Math.max(most, (open += 1))
    // The server reads the third page before the new bill is added, and the second page after it. So one bill is in
    // neither of the two responses.
    if (String(input).includes('page=2') && server.records('financeRecords', userId).length === 250) {
      await new Promise((resolve) => setTimeout(resolve, 100))
      bill({ amount: 251 })
    }
    const answer = await server.fetch(input, init)
    open -= 1
    return answer
  })
  expect((await readAllRecords()).map(({ amount }) => amount)).toEqual(amounts.reverse())
  expect(most).toBeGreaterThan(1)
})
