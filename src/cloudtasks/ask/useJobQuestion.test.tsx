import { act, renderHook } from '@testing-library/react'
import type { PendingQuestion } from '@/services/jobQuestions'
import { useJobQuestion } from './useJobQuestion'

const pendingQuestion = { requestId: 'q', questions: [{ id: 'names', question: '人名' }] } as PendingQuestion

test('an unsent answer is restored after the user has left or reloaded the page', async () => {
  const draft = { selected: [], custom: '只写姓', other: false }
  const open = (use = useJobQuestion) =>
    renderHook(() =>
      use({ pendingQuestion, answer: async () => undefined, onAnswered: () => undefined, composerKey: 'chat:task:t' }),
    )
  const { result, unmount } = open()
  act(() => result.current.sheet.onChange('names', draft))
  unmount()
  vi.resetModules()
  const reloaded = await import('./useJobQuestion')
  expect(open(reloaded.useJobQuestion).result.current.sheet.drafts).toEqual({ names: draft })
})
