import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { AiApi, type RecommendQuestion } from '@/services/AiApi'
import { TodosApi, type Todo } from '@/services/TodosApi'
import {
  BREAKTHROUGH_SETTLED_EVENT,
  dispatchBreakthroughStart,
  type BreakthroughSettledDetail,
} from './breakthroughEvents'
import { BreakthroughHost } from './BreakthroughHost'

const settled: BreakthroughSettledDetail[] = []
const onSettled = (event: Event) => settled.push((event as CustomEvent<BreakthroughSettledDetail>).detail)

beforeEach(() => {
  appLogger.enableConsoleLog = false
  settled.length = 0
  window.addEventListener(BREAKTHROUGH_SETTLED_EVENT, onSettled)
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockResolvedValue({ questions: [] })
  vi.spyOn(AiApi, 'confirmBreakthrough').mockResolvedValue(undefined)
})
afterEach(() => {
  window.removeEventListener(BREAKTHROUGH_SETTLED_EVENT, onSettled)
  vi.restoreAllMocks()
})

const start = (todoId: string) => dispatchBreakthroughStart({ todoId, title: `难事${todoId}`, overdueDays: 3 })
const proposals = (...titles: string[]) => ({ recommendations: titles.map((title) => ({ title })) })

test('if one of three small todos fails, the next try creates only that one', async () => {
  vi.spyOn(AiApi, 'recommendTodos').mockResolvedValue(proposals('一', '二', '三'))
  const made: string[] = []
  let isRefused = true
  vi.spyOn(TodosApi, 'create').mockImplementation(async (_, { title }) => {
    if (title === '二' && isRefused) throw new Error('refused')
    made.push(title)
    return { id: title } as Todo
  })
  render(<BreakthroughHost />)
  start('a')
  const confirm = await screen.findByRole('button', { name: '确认创建（3）' })
  fireEvent.click(confirm)
  fireEvent.click(confirm)
  const again = await screen.findByRole('button', { name: '确认创建（1）' })
  expect([made, settled]).toEqual([['一', '三'], []])
  isRefused = false
  fireEvent.click(again)
  await waitFor(() => expect(settled).toEqual([{ todoId: 'a', outcome: 'confirmed' }]))
  expect(made).toEqual(['一', '三', '二'])
})

test('late recommendations for an earlier todo are not shown, and without recommendations the flow ends', async () => {
  const answers: ((answer: ReturnType<typeof proposals>) => void)[] = []
  vi.spyOn(AiApi, 'recommendTodos').mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  render(<BreakthroughHost />)
  start('a')
  await waitFor(() => expect(answers).toHaveLength(1))
  start('b')
  await waitFor(() => expect(answers).toHaveLength(2))
  answers[0]!(proposals('给甲的'))
  answers[1]!(proposals('给乙的'))
  await screen.findByText('给乙的')
  expect(screen.queryByText('给甲的')).toBeNull()
  start('c')
  await waitFor(() => expect(answers).toHaveLength(3))
  answers[2]!(proposals())
  await waitFor(() => expect(settled).toEqual([{ todoId: 'c', outcome: 'dismissed' }]))
})

test('questions that arrive after the user has left the page are not shown', async () => {
  let answer!: (found: { questions: RecommendQuestion[] }) => void
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockImplementation(() => new Promise((resolve) => (answer = resolve)))
  render(<BreakthroughHost />)
  start('a')
  await waitFor(() => expect(answer).toBeDefined())
  act(() => history.pushState(null, '', '/goals'))
  expect(settled).toEqual([{ todoId: 'a', outcome: 'dismissed' }])
  await act(async () => answer({ questions: [{ id: 'q', text: '多久？', options: [] }] }))
  expect(screen.queryByText('多久？')).toBeNull()
})
