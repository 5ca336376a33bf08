import { act, renderHook } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { WorkoutApi } from '@/services/WorkoutApi'
import { testCourse, testStep } from '../testCourses'
import { draftOf } from './courseDraft'
import { useCourseEditor } from './useCourseEditor'

test('a new course outlives its page; saved again after a lost answer it is one course with its last words', async () => {
  appLogger.enableConsoleLog = false
  const course = testCourse([testStep({ id: 'a' })])
  const create = vi.spyOn(WorkoutApi, 'createPlan').mockRejectedValueOnce(new Error('断了')).mockResolvedValue(course)
  const update = vi.spyOn(WorkoutApi, 'updatePlan').mockResolvedValue(course)
  const first = renderHook(() => useCourseEditor(undefined))
  act(() => first.result.current.change({ title: '晨练', steps: draftOf(course).steps }))
  await act(() => first.result.current.save())
  first.unmount()

  const onCreated = vi.fn()
  const second = renderHook(() => useCourseEditor(undefined, onCreated))
  expect(second.result.current.draft.title).toBe('晨练')
  act(() => second.result.current.change({ title: '晚练' }))
  await act(() => second.result.current.save())
  const ids = create.mock.calls.map(([{ clientId }]) => clientId)
  expect(ids).toEqual([ids[0], ids[0]])
  expect(update).toHaveBeenCalledExactlyOnceWith(course.id, expect.objectContaining({ title: '晚练' }))
  expect(onCreated).toHaveBeenCalledWith(course.id)
  second.unmount()
  expect(renderHook(() => useCourseEditor(undefined)).result.current.draft.title).toBe('')
})
