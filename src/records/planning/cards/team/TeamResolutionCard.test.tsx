import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { GoalsApi } from '@/services/GoalsApi'
import { createTestServer } from '../../../../../server/testServer'
import { TeamResolutionCard } from './TeamResolutionCard'

const server = createTestServer()
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

test('a resolution is saved to the goal once, whichever of its old cards is pressed', async () => {
  const { id: userId } = await signInTo(server)
  const { id: goalId } = await GoalsApi.create({ title: '跑完半马', keyResults: [{ text: '买新鞋' }] })
  const { id: discussionId } = await GoalsApi.startTeamDiscussion<{ id: string }>(goalId, {}, async () => undefined)
  const card = <TeamResolutionCard card={{ type: 'team', goalId, discussionId }} inChat />

  const first = render(card)
  press('再讨论')
  fireEvent.change(screen.getByLabelText('补充你的想法'), { target: { value: '先养好膝盖' } })
  press('确认')
  await waitFor(() => expect(server.records('teamDiscussions', userId)).toHaveLength(2))
  await waitFor(() => expect(screen.queryByLabelText('补充你的想法')).toBeNull())
  press('采纳并写入目标')
  await screen.findByText('已采纳')
  const todos = server.records('todos', userId)
  expect(todos).toHaveLength(1)
  first.unmount()

  // An older card in the chat still has the id of the first discussion.
  const old = render(card)
  press('采纳并写入目标')
  await screen.findByText('已采纳')
  expect(server.records('todos', userId)).toEqual(todos)
  old.unmount()

  const latest = server.records<{ id: string }>('teamDiscussions', userId).find(({ id }) => id !== discussionId)!
  render(<TeamResolutionCard card={{ type: 'team', goalId, discussionId: latest.id }} inChat />)
  await screen.findByText('已采纳')
})

test('a remark that was not sent is still there when the user comes back to the chat', async () => {
  await signInTo(server)
  const { id: goalId } = await GoalsApi.create({ title: '学会游泳' })
  const { id: discussionId } = await GoalsApi.startTeamDiscussion<{ id: string }>(goalId, {}, async () => undefined)
  const open = () => {
    const { unmount } = render(<TeamResolutionCard card={{ type: 'team', goalId, discussionId }} inChat />)
    press('再讨论')
    return { unmount, field: screen.getByLabelText<HTMLInputElement>('补充你的想法') }
  }
  const { field, unmount } = open()
  fireEvent.change(field, { target: { value: '先学换气' } })
  unmount()

  const again = open()
  expect(again.field.value).toBe('先学换气')
  press('确认')
  await waitFor(() => expect(screen.queryByLabelText('补充你的想法')).toBeNull())
  again.unmount()
  expect(open().field.value).toBe('')
})
