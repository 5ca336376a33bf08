import { act, renderHook } from '@testing-library/react'
import type { PendingQuestion } from '@/services/jobQuestions'
import { useJobQuestion } from './useJobQuestion'

const pendingQuestion = { requestId: 'q', questions: [{ id: 'names', question: '人名' }] } as PendingQuestion

test('an unsent answer is restored when the user leaves the page and comes back', () => {
  const draft = { selected: [], custom: '只写姓', other: false }
  const open = () =>
    renderHook(() => useJobQuestion({ pendingQuestion, answer: async () => undefined, onAnswered: () => undefined }))
  const { result, unmount } = open()
  act(() => result.current.sheet.onChange('names', draft))
  unmount()
  expect(open().result.current.sheet.drafts).toEqual({ names: draft })
})
