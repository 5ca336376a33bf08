import { fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { useJottings } from '@/records/diary/jottings/useJottings'
import { GoalsApi } from '@/services/GoalsApi'
import { JottingsApi } from '@/services/JottingsApi'
import { createTestServer } from '../../../../../server/testServer'
import { GoalNotes } from './GoalNotes'

test('an unfinished note stays in the composer when its goal, created offline, gets its id from the server', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  await signInTo(server)
  const { rerender } = render(<GoalNotes goal={{ id: 'local_1', clientId: 'c1' }} />)
  const field = () => screen.getByRole('textbox', { name: '记录关于这个目标的想法...' })
  fireEvent.change(field(), { target: { value: '今天第一次' } })
  rerender(<GoalNotes goal={{ id: 'g1', clientId: 'c1' }} />)
  expect(field()).toHaveProperty('value', '今天第一次')
  server.dispose()
})

test('a note that is being sent while its page is closed and opened again appears there', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  await signInTo(server)
  server.fail({ path: '/messages/text', delay: 500 })
  const first = render(<GoalNotes goal={{ id: 'g2' }} />)
  const field = screen.getByRole('textbox', { name: '记录关于这个目标的想法...' })
  fireEvent.change(field, { target: { value: '今天第一次' } })
  fireEvent.click(await screen.findByTestId('chat-send-button'))
  first.unmount()
  render(<GoalNotes goal={{ id: 'g2' }} />)
  const note = (await screen.findByText('今天第一次')).closest('[data-message-id]')!
  await waitFor(() => expect(note.getAttribute('data-message-id')).not.toContain('temp'))
  server.dispose()
})

test('a goal shows only its own notes, and a deleted one also leaves the list of all jottings', async () => {
  appLogger.enableConsoleLog = false
  const server = createTestServer()
  const { id } = await signInTo(server)
  const goal = await GoalsApi.create({ title: '跑步' })
  await JottingsApi.createText({ content: '楼下的桂花开了' })
  await JottingsApi.createText({ content: '今天第一次', goalId: goal.id })
  const all = renderHook(() => useJottings({ draftKey: 'all' }).conversation.messages)
  await waitFor(() => expect(all.result.current).toHaveLength(2))
  render(<GoalNotes goal={goal} />)
  fireEvent.contextMenu(await screen.findByText('今天第一次'))
  expect(screen.queryByText('楼下的桂花开了')).toBeNull()
  fireEvent.click(await screen.findByRole('button', { name: '删除' }))
  fireEvent.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
  await waitFor(() => expect(screen.queryByText('今天第一次')).toBeNull())
  expect(server.records('messages', id)).toMatchObject([{ content: '楼下的桂花开了' }])
  expect(all.result.current).toMatchObject([{ content: '楼下的桂花开了' }])
  server.dispose()
})
