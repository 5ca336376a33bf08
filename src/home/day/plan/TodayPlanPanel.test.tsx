import { act, fireEvent, render, screen } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { TodosApi } from '@/services/TodosApi'
import { DayBlock } from '../DayBlock'
// Loaded in advance, because the first test would otherwise wait for it.
import '../DayCards'

afterEach(() => vi.unstubAllGlobals())

/** Simulates a phone of this width. Returns a function that rotates it. */
function holdPhone(width: number): (width: number) => void {
  const query = new EventTarget()
  vi.stubGlobal('matchMedia', () => query)
  vi.stubGlobal('innerWidth', width)
  return (next) => {
    vi.stubGlobal('innerWidth', next)
    act(() => void query.dispatchEvent(new Event('change')))
  }
}

const day = (today: string) => (
  <AuthContext value={{ user: { id: 'ann' } } as AuthContextValue}>
    <DayBlock today={today} />
  </AuthContext>
)

test('a day whose todos could not be loaded is not shown as empty', async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const read = vi.spyOn(TodosApi, 'getAllByDate').mockRejectedValue(new Error('503'))
  render(day('2026-04-01'))
  await screen.findByText('今日计划加载失败')
  expect(screen.queryByRole('button', { name: '添加待办' })).toBeNull()
  read.mockResolvedValue([])
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  await screen.findByRole('button', { name: '添加待办' })
})

test.each([
  ['portrait', 390, 844],
  ['landscape', 844, 390],
])('a todo typed on a phone in %s keeps its text when the phone is rotated, and at midnight', async (_, from, to) => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  vi.spyOn(TodosApi, 'getAllByDate').mockResolvedValue([])
  const turn = holdPhone(from)
  const { rerender } = render(day('2026-03-12'))
  fireEvent.click(await screen.findByRole('button', { name: '添加待办' }))
  const title = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: '标题' })
  fireEvent.change(title(), { target: { value: '给妈妈回' } })
  turn(to)
  expect(title().value).toBe('给妈妈回')
  rerender(day('2026-03-13'))
  expect(title().value).toBe('给妈妈回')
})
