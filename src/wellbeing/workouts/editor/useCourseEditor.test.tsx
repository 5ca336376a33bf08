import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { WorkoutApi } from '@/services/WorkoutApi'
import { testCourse, testStep } from '../testCourses'
import { draftOf } from './courseDraft'
import { useCourseEditor } from './useCourseEditor'
import { WorkoutEditorPage } from './WorkoutEditorPage'

/** Creates a course whose first save fails with `failure`, and closes the editor. */
async function leaveUnsaved(failure: Error) {
  appLogger.enableConsoleLog = false
  const course = testCourse([testStep({ id: 'a' })])
  const create = vi.spyOn(WorkoutApi, 'createPlan').mockRejectedValueOnce(failure).mockResolvedValue(course)
  const update = vi.spyOn(WorkoutApi, 'updatePlan').mockResolvedValue(course)
  const { result, unmount } = renderHook(() => useCourseEditor(undefined))
  act(() => result.current.change({ title: '晨练', steps: draftOf(course).steps }))
  await act(() => result.current.save())
  unmount()
  return { course, update, idsSent: () => create.mock.calls.map(([{ clientId }]) => clientId) }
}

test('an unsaved new course is kept when its page is closed, and retrying a refused save creates only one course', async () => {
  const { course, update, idsSent } = await leaveUnsaved(new Error('名称不能用'))
  const onCreated = vi.fn()
  const { result, unmount } = renderHook(() => useCourseEditor(undefined, onCreated))
  expect([result.current.draft.title, result.current.isSaving]).toEqual(['晨练', false])
  act(() => result.current.change({ title: '晚练' }))
  await act(() => result.current.save())
  expect(new Set(idsSent()).size).toBe(1)
  expect(update).toHaveBeenCalledExactlyOnceWith(course.id, expect.objectContaining({ title: '晚练' }))
  expect(onCreated).toHaveBeenCalledWith(course.id)
  unmount()
  expect(renderHook(() => useCourseEditor(undefined)).result.current.draft.title).toBe('')
})

test('an unsaved new course is still there after a reload', async () => {
  await leaveUnsaved(new Error('名称不能用'))
  vi.resetModules()
  const reloaded = await import('./useCourseEditor')
  const { draft } = renderHook(() => reloaded.useCourseEditor(undefined)).result.current
  expect([draft.title, draft.steps.length]).toEqual(['晨练', 1])
})

test('if the response to the first save was lost, the next save creates another course instead of overwriting the first', async () => {
  const { idsSent } = await leaveUnsaved(new UnknownOutcome())
  const { result } = renderHook(() => useCourseEditor(undefined))
  expect(result.current.draft.title).toBe('晨练')
  act(() => result.current.change({ title: '瑜伽' }))
  await act(() => result.current.save())
  const [unanswered, next] = idsSent().slice(-2)
  expect(next).not.toBe(unanswered)
})

test('after a new course was saved, opening the editor again starts with an empty form', async () => {
  const { course } = await leaveUnsaved(new Error('名称不能用'))
  appRouter.replace('/workout/editor')
  render(<WorkoutEditorPage />)
  const title = () => screen.getByLabelText<HTMLInputElement>('课程名称')
  expect(title().value).toBe('晨练')
  fireEvent.click(screen.getAllByRole('button', { name: '保存' })[0]!)
  await vi.waitFor(() => expect(location.search).toBe(`?id=${course.id}`))
  fireEvent.change(title(), { target: { value: '晨练二' } })
  expect(title().value).toBe('晨练二')
  act(() => appRouter.push('/workout/editor'))
  expect(title().value).toBe('')
})

test('changes of an existing course are kept when its page is closed, until the user discards them', async () => {
  apiClient.setToken('token')
  const course = testCourse([testStep({ id: 'a' })], { title: '晨练' })
  vi.spyOn(WorkoutApi, 'getPlan').mockResolvedValue(course)
  appRouter.replace(`/workout/editor?id=${course.id}`)
  const title = () => screen.findByLabelText<HTMLInputElement>('课程名称')
  const first = render(<WorkoutEditorPage />)
  fireEvent.change(await title(), { target: { value: '晚练' } })
  first.unmount()
  // Another device has changed the course meanwhile.
  vi.mocked(WorkoutApi.getPlan).mockResolvedValue({ ...course, steps: [testStep({ id: 'a', title: '深蹲' })] })
  const second = render(<WorkoutEditorPage />)
  expect((await title()).value).toBe('晚练')
  expect(screen.getByText('深蹲')).toBeTruthy()
  fireEvent.click(screen.getAllByRole('button', { name: '返回' })[0]!)
  fireEvent.click(await screen.findByRole('button', { name: '仍要离开' }))
  second.unmount()
  appRouter.replace(`/workout/editor?id=${course.id}`)
  render(<WorkoutEditorPage />)
  expect((await title()).value).toBe('晨练')
})

test('what the user changes while a new course is being saved is still there after leaving the page', async () => {
  const course = testCourse([testStep({ id: 'a' })], { title: '晨练' })
  let answer = (_made: typeof course) => {}
  const create = vi.spyOn(WorkoutApi, 'createPlan').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { result, unmount } = renderHook(() => useCourseEditor(undefined))
  act(() => result.current.change({ title: '晨练', steps: draftOf(course).steps }))
  const saving = result.current.save()
  await vi.waitFor(() => expect(create).toHaveBeenCalled())
  act(() => result.current.change({ description: '饭前做' }))
  answer(course)
  await act(() => saving)
  unmount()
  expect(renderHook(() => useCourseEditor(course)).result.current.draft.description).toBe('饭前做')
})

test('an unfinished new step is only offered in its own course', async () => {
  apiClient.setToken('token')
  vi.spyOn(WorkoutApi, 'getPlan').mockImplementation(async (id) => testCourse([testStep({ id: `${id}1` })], { id }))
  const openNewStep = async (id: string) => {
    appRouter.replace(`/workout/editor?id=${id}`)
    const { unmount } = render(<WorkoutEditorPage />)
    fireEvent.click(await screen.findByRole('button', { name: '添加' }))
    const leave = () => {
      appRouter.replace('/')
      unmount()
    }
    return { field: await screen.findByLabelText<HTMLInputElement>('动作名称'), leave }
  }
  const first = await openNewStep('yoga')
  fireEvent.change(first.field, { target: { value: '树式' } })
  first.leave()
  const other = await openNewStep('run')
  expect(other.field.value).toBe('')
  other.leave()
  expect((await openNewStep('yoga')).field.value).toBe('树式')
})
