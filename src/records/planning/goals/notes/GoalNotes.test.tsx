import { fireEvent, render, screen } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../../../server/testServer'
import { GoalNotes } from './GoalNotes'

test('half a note stays in its field when its goal, made without a link, gets its id', async () => {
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
