import { render, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { useBackgroundWorkStore } from '@/chat/engine/backgroundWork'
import { notifyBackgroundWorkChanged } from '@/services/backgroundWorkEvents'
import { RemoteJobsApi, type RemoteJobListPage } from '@/services/RemoteJobsApi'
import { BackgroundWorkWatcher } from './BackgroundWorkWatcher'

const page = (...titles: string[]): RemoteJobListPage => ({
  jobs: titles.map((title) => ({ id: title, title, status: 'running', createdAt: '' })),
})
const watcher = (id?: string) => (
  <AuthContext value={{ user: id ? { id } : null } as AuthContextValue}>
    <BackgroundWorkWatcher />
  </AuthContext>
)
const count = () => useBackgroundWorkStore.getState().count

test('a new task is counted at once, a late response does not undo that, and signing out resets the count', async () => {
  const answers: ((answer: RemoteJobListPage) => void)[] = []
  vi.spyOn(RemoteJobsApi, 'list').mockImplementation(() => new Promise((resolve) => answers.push(resolve)))
  const { rerender } = render(watcher('ann'))
  await waitFor(() => expect(answers).toHaveLength(1))
  notifyBackgroundWorkChanged()
  expect(answers).toHaveLength(2)
  answers[1]!(page('写一页'))
  await waitFor(() => expect(useBackgroundWorkStore.getState()).toMatchObject({ count: 1, title: '写一页' }))
  answers[0]!(page())
  await Promise.resolve()
  expect(count()).toBe(1)

  notifyBackgroundWorkChanged()
  rerender(watcher())
  expect(count()).toBe(0)
  answers.forEach((answer) => answer(page('写一页')))
  await new Promise((resolve) => setTimeout(resolve))
  expect(count()).toBe(0)
})
