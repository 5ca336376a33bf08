import { act, renderHook } from '@testing-library/react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { AiApi } from '@/services/AiApi'
import { useTodoRecommendation } from './useTodoRecommendation'

const titles = ['一', '二', '三']
const question = { id: 'q', text: '在哪里？', options: [{ value: 'home', label: '在家' }] }

beforeEach(() => {
  appLogger.enableConsoleLog = false
  vi.spyOn(AiApi, 'recommendTodos').mockResolvedValue({ recommendations: titles.map((title) => ({ title })) })
})
afterEach(() => vi.restoreAllMocks())

test('if one of three todos fails, the next try creates only that one', async () => {
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockRejectedValue(new Error('away'))
  const { result } = renderHook(() => useTodoRecommendation('g1'))
  await act(() => result.current.handleRecommend())
  expect(result.current.selectedRecs.size).toBe(3)

  const made: string[] = []
  let isRefused = true
  const create = async ({ title }: { title: string }) => {
    if (title === '二' && isRefused) throw new Error('refused')
    made.push(title)
  }
  await act(() => result.current.createSelected(create))
  expect([made, result.current.recommendations]).toEqual([['一', '三'], [{ title: '二' }]])
  isRefused = false
  await act(() => result.current.createSelected(create))
  expect([made, result.current.recommendations]).toEqual([['一', '三', '二'], []])
})

test('the user is told when the recommendations could not be loaded, with or without questions', async () => {
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockRejectedValue(new Error('away'))
  vi.mocked(AiApi.recommendTodos).mockRejectedValue(new Error('away'))
  const notice = vi.spyOn(toast, 'error')
  const { result } = renderHook(() => useTodoRecommendation('g1'))
  await act(() => result.current.handleRecommend())
  expect(result.current).toMatchObject({ isGeneratingQuestions: false, recommendations: [] })
  expect(notice).toHaveBeenCalledOnce()

  await act(() => result.current.handleRecommend('list', [question]))
  act(() => result.current.handleSelectAnswer('home'))
  await act(() => result.current.handleGenerateTodos())
  expect(notice).toHaveBeenCalledTimes(2)
  // The user can try again with the same answers.
  expect(result.current.showQuestionnaire).toBe(true)
  expect(Object.keys(result.current.questionAnswers)).toEqual(['q'])
})

test("an answer in the user's own words is sent to the assistant", async () => {
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockResolvedValue({ questions: [question] })
  const { result } = renderHook(() => useTodoRecommendation('g1'))
  await act(() => result.current.handleRecommend())
  act(() => result.current.handleSelectAnswer('home'))
  act(() => result.current.setCustomInput(' 在妈妈家 '))
  await act(() => result.current.handleGenerateTodos())
  const answer = {
    questionId: 'q',
    value: 'other',
    customText: '在妈妈家',
    questionText: '在哪里？',
    optionLabel: '在妈妈家',
  }
  expect(AiApi.recommendTodos).toHaveBeenCalledExactlyOnceWith([answer], 'g1', 'list')
  expect(result.current.showQuestionnaire).toBe(false)
})

test('questions that arrive while the user is typing do not open over the field', async () => {
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockResolvedValue({ questions: [question] })
  const field = document.body.appendChild(document.createElement('textarea'))
  field.value = '买菜'
  field.focus()
  const { result } = renderHook(() => useTodoRecommendation('g1'))
  let asked: Promise<void> | undefined
  act(() => void (asked = result.current.handleRecommend()))
  await vi.waitFor(() => expect(AiApi.recommendTodosQuestions).toHaveBeenCalled())
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  expect(result.current.showQuestionnaire).toBe(false)
  field.remove()
  await act(() => asked!)
  expect(result.current.showQuestionnaire).toBe(true)
})

test('recommendations that arrive after the questionnaire was closed do not replace newer ones', async () => {
  vi.spyOn(AiApi, 'recommendTodosQuestions').mockResolvedValue({ questions: [] })
  let arrive = () => undefined as void
  const late = new Promise<{ recommendations: { title: string }[] }>((resolve) => {
    arrive = () => resolve({ recommendations: [{ title: '旧' }] })
  })
  const { result } = renderHook(() => useTodoRecommendation('g1'))
  await act(() => result.current.handleRecommend('list', [question]))
  act(() => result.current.handleSelectAnswer('home'))
  vi.mocked(AiApi.recommendTodos).mockReturnValueOnce(late)
  let generating: Promise<void> | undefined
  act(() => void (generating = result.current.handleGenerateTodos()))
  act(() => result.current.handleCloseQuestionnaire())
  expect(result.current.isGeneratingTodos).toBe(false)
  await act(() => result.current.handleRecommend())
  arrive()
  await act(() => generating!)
  expect(result.current.recommendations.map(({ title }) => title)).toEqual(titles)
})

test('answers are still there when the user comes back to the page, until the todos are recommended', async () => {
  const ask = vi.spyOn(AiApi, 'recommendTodosQuestions').mockResolvedValue({ questions: [question] })
  const open = async () => {
    const page = renderHook(() => useTodoRecommendation('g2'))
    await act(() => page.result.current.handleRecommend())
    return page
  }
  const first = await open()
  act(() => first.result.current.setCustomInput('在妈妈家'))
  first.unmount()

  const { result, unmount } = await open()
  expect(result.current).toMatchObject({ showQuestionnaire: true, customInput: '在妈妈家' })
  expect(ask).toHaveBeenCalledOnce()
  await act(() => result.current.handleGenerateTodos())
  expect(result.current.recommendations).toHaveLength(3)
  unmount()
  expect((await open()).result.current.customInput).toBe('')
})
