import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { Toaster } from 'sonner'
import { signInTo } from '@/core/session/testSession'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { createTestServer } from '../../../server/testServer'
import { readQuickTasks, saveQuickTask } from '../quick/quickTasks'
import { TaskActions } from './TaskActions'

test('while one task is being pinned, pinning another is refused with a message, and deleting it also removes its quick task', async () => {
  const server = createTestServer()
  const { id: userId } = await signInTo(server)
  const jobs = server.world.records.table<Partial<RemoteJob>>('remoteJobs')
  const [one, other] = ['报告', '网站'].map(
    (title) => jobs.insert(userId, { title, status: 'done' }) as unknown as RemoteJob,
  )
  const actionsOf = (job?: RemoteJob) => (
    <>
      <Toaster />
      <TaskActions job={job} onClose={() => undefined} />
    </>
  )
  for (const { id, title } of [one!, other!]) saveQuickTask({ rootJobId: id, title, prompt: '再来' })
  const { rerender } = render(actionsOf(one))
  server.fail({ path: '/remote-jobs', method: 'PATCH', delay: 1000, times: 1 })
  fireEvent.click(screen.getByRole('button', { name: /^置顶/ }))
  rerender(actionsOf(other))
  fireEvent.click(screen.getByRole('button', { name: /^置顶/ }))
  await screen.findByText('操作进行中，请稍候')
  fireEvent.click(screen.getByRole('button', { name: /^删除/ }))
  rerender(actionsOf())
  fireEvent.click(await screen.findByRole('button', { name: '删除' }))
  await waitFor(() => expect(jobs.all(userId).map(({ title }) => title)).toEqual(['报告']))
  await waitFor(() => expect(readQuickTasks().map(({ title }) => title)).toEqual(['报告']))
})
