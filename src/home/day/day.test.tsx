import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import type { ChatMessage } from '@/chat/engine/types'
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { subscribeAnyChange } from '@/localdata/queryCache/recordsChanged'
import { AiApi } from '@/services/AiApi'
import { getEgressWarning } from '@/services/jobEgress'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { TrackingApi, type ProactiveDecision } from '@/services/TrackingApi'
import { useTodayPlan } from './plan/useTodayPlan'
import { DecisionsCard } from './proactive/DecisionsCard'
import { todayIndex } from './todayIndex'

const TODAY = '2026-03-12'

beforeEach(() => {
  appLogger.enableConsoleLog = false
  vi.setSystemTime(new Date(`${TODAY}T23:50:00`))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each([
  ['before today’s first message', ['2026-03-11T20:00:00', '2026-03-12T08:00:00', '2026-03-12T09:00:00'], 1],
  ['after the last one when none is of today', ['2026-03-10T20:00:00', '2026-03-11T20:00:00'], 2],
  ['before its greeting', ['2026-03-11T20:00:00', ''], 1],
  ['after the greeting of an earlier day', ['', '2026-03-12T08:00:00'], 1, '2026-03-09'],
])('today begins %s', (_, times, index, openedOn = TODAY) => {
  const messages = times.map((createdAt, at) => ({ id: String(at), createdAt }) as ChatMessage)
  expect(todayIndex(messages, TODAY, openedOn)).toBe(index)
})

test.each([
  [{ blocked: true }, '已断网'],
  [{ bytesOut: 85, hardLimitBytes: 100 }, '出网超量'],
  [{ bytesOut: 70, hardLimitBytes: 100, softLimitBytes: 50 }, undefined],
  [{ bytesOut: 50, softLimitBytes: 50 }, '出网超量'],
  [null, undefined],
])('traffic %j', (egress, label) => {
  expect(getEgressWarning(egress)?.label).toBe(label)
})

const option = (id: string) => ({ id, label: `去做${id}`, reason: '' })
const decision = (id: string, options = [option(id)]): ProactiveDecision => ({ id, whyNow: `要不要${id}`, options })

test('two of three decisions are shown; a choice makes room for the third, and undoing it brings the first one back', async () => {
  vi.spyOn(TrackingApi, 'chooseDecision').mockResolvedValue({
    execution: { message: '改好了', undoable: true, deepLink: 'https://elsewhere.example/' },
  })
  vi.spyOn(TrackingApi, 'undoDecision').mockResolvedValue({ message: '已撤销' })
  const decisions = [decision('甲'), decision('空', []), decision('乙'), decision('丙')]
  render(<DecisionsCard decisions={decisions} episode={null} onChanged={() => undefined} />)
  const shown = () => screen.getAllByRole('heading', { level: 3 }).map(({ textContent }) => textContent)
  expect(shown()).toEqual(['要不要甲', '要不要乙'])
  fireEvent.click(screen.getByRole('button', { name: /去做甲/ }))
  await waitFor(() => expect(shown()).toEqual(['要不要乙', '要不要丙']))
  fireEvent.click(screen.getByRole('button', { name: '撤销' }))
  await waitFor(() => expect(shown()).toEqual(['要不要甲', '要不要乙']))
})

test('when the response to a choice is lost, the decisions and the todos are loaded again', async () => {
  vi.restoreAllMocks()
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  const [onChanged, onTodos] = [vi.fn(), vi.fn()]
  const stop = subscribeAnyChange(onTodos)
  render(<DecisionsCard decisions={[decision('甲')]} episode={null} onChanged={onChanged} />)
  fireEvent.click(screen.getByRole('button', { name: /去做甲/ }))
  await waitFor(() => expect(onTodos).toHaveBeenCalledOnce())
  expect(onChanged).toHaveBeenCalledOnce()
  stop()
})

test.each([
  ['https://elsewhere.example/', false],
  ['//elsewhere.example', false],
  ['/todos', true],
])('a link to %s is offered: %s', async (deepLink, isOffered) => {
  vi.spyOn(TrackingApi, 'chooseDecision').mockResolvedValue({ execution: { message: '记下了', deepLink } })
  render(<DecisionsCard decisions={[decision('甲'), decision('乙')]} episode={null} onChanged={() => undefined} />)
  fireEvent.click(screen.getByRole('button', { name: /去做甲/ }))
  await screen.findByText('记下了')
  expect(screen.queryByRole('button', { name: '继续' }) !== null).toBe(isOffered)
})

const items = ['一', '二', '三'].map((title) => ({ action: 'create' as const, title }))

test('a plan of which two todos fail reports that and ends', async () => {
  vi.spyOn(AiApi, 'recommendTodayPlan').mockResolvedValue({ recommendations: items })
  vi.spyOn(TodosApi, 'create').mockImplementation(async (_, { title }) => {
    if (title !== '一') throw new Error('refused')
    return { id: title } as Todo
  })
  const warning = vi.spyOn(toast, 'warning')
  const { result } = renderHook(() => useTodayPlan(TODAY))
  act(() => result.current.ask())
  expect(result.current.status).toBe('loading')
  await waitFor(() => expect(result.current.chosen.size).toBe(3))
  act(() => result.current.confirm())
  await waitFor(() => expect(result.current.status).toBe('idle'))
  expect(warning).toHaveBeenCalledExactlyOnceWith('已加入 1 项，2 项失败')
})

test('a plan follows changes of the todos that it moves, also on another device, and changes only their day', async () => {
  const sourceDate = '2026-03-11'
  const todos = new Map(['甲', '乙', '丙', '戊'].map((id) => [id, { id, title: id, date: sourceDate } as Todo]))
  const change = (id: string, patch: Partial<Todo>) => todos.set(id, { ...todos.get(id)!, ...patch })
  vi.spyOn(TodosApi, 'getById').mockImplementation(async (id) => {
    if (!todos.has(id)) throw new ApiError('待办不存在', 404)
    return todos.get(id)!
  })
  const recommendations = [...todos.keys()].map((title) => ({
    action: 'reschedule' as const,
    title,
    sourceTodoId: title,
    sourceDate,
    estimatedSeconds: 900,
  }))
  vi.spyOn(AiApi, 'recommendTodayPlan').mockResolvedValue({ recommendations })
  const { result } = renderHook(() => useTodayPlan(TODAY))
  act(() => result.current.ask())
  await waitFor(() => expect(result.current.status).toBe('ready'))
  act(() => result.current.toggle(1))
  change('甲', { completed: true })
  change('丙', { title: '丁' })
  act(() => void window.dispatchEvent(new Event('focus')))
  await waitFor(() => expect(result.current.items).toMatchObject([{ title: '乙' }, { title: '丁' }, { title: '戊' }]))
  expect(result.current.chosen).toEqual(new Set([1, 2]))

  // Deleted on another device while this page stays open.
  todos.delete('戊')
  const update = vi.spyOn(TodosApi, 'update').mockResolvedValue({} as Todo)
  act(() => result.current.confirm())
  await waitFor(() => expect(result.current.status).toBe('idle'))
  expect(update).toHaveBeenCalledExactlyOnceWith(undefined, '丙', { date: TODAY, order: expect.any(Number) as number })
})

test('a plan that arrives after midnight, or after it was dismissed, is not shown', async () => {
  let answer!: (plan: { recommendations: typeof items }) => void
  vi.spyOn(AiApi, 'recommendTodayPlan').mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  const { result } = renderHook(() => useTodayPlan(TODAY))
  act(() => result.current.ask())
  act(() => result.current.dismiss())
  await act(async () => answer({ recommendations: items }))
  expect(result.current.status).toBe('idle')

  act(() => result.current.ask())
  vi.setSystemTime(new Date('2026-03-13T00:01:00'))
  await act(async () => answer({ recommendations: items }))
  expect(result.current).toMatchObject({ status: 'idle', items: [] })
})
