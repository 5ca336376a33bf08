import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { GoalsApi } from '@/services/GoalsApi'
import { goalProposalsOf } from '../../../server/proposals/changeProposals'
import { createTestServer } from '../../../server/testServer'
import { GoalChangeProposalCard } from './cards/GoalChangeProposalCard'
import { useTeamResolution } from './cards/team/useTeamResolution'
import { useGoalTeam } from './goals/team/useGoalTeam'

const server = createTestServer()
let userId: string

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  userId = (await signInTo(server)).id
})

const newGoal = () => GoalsApi.create({ title: '跑完半马', keyResults: [{ text: '每周跑三次' }, { text: '买新鞋' }] })
const lose = (path: string) => server.fail({ path, method: 'POST', drop: true, applied: true, times: 1 })
const discuss = async (goalId: string) =>
  (await GoalsApi.startTeamDiscussion<{ id: string }>(goalId, {}, async () => undefined)).id

test("when the response is lost, accepting the experts' resolution creates its todos once and shows them as created", async () => {
  const { id: goalId } = await newGoal()
  const discussionId = await discuss(goalId)
  const { result } = renderHook(() => useTeamResolution({ goalId, discussionId }))
  lose(`/goals/${goalId}/team/discussions`)
  await act(() => result.current.accept())
  const todos = server.records('todos', userId).length
  expect(todos).toBeGreaterThan(0)
  expect(result.current.written).toMatchObject({ todos })
})

test('when the response is lost, removed key results are still shown as removed', async () => {
  const { id: goalId, keyResults } = await newGoal()
  const items = [{ krId: keyResults[1]!.id, text: '买新鞋' }]
  const proposal = goalProposalsOf(server.world).insert(userId, { goalId, items, status: 'pending', removed: 0 })
  render(<GoalChangeProposalCard card={{ type: 'goal_change_proposal', ...proposal }} inChat />)
  lose(`/goals/${goalId}/change-proposals`)
  fireEvent.click(screen.getByRole('button', { name: '确定' }))
  expect(await screen.findByText('已移除 1 条')).toBeTruthy()
})

test('when the response is lost, a discussion of the experts is still shown, and held only once', async () => {
  const { id: goalId } = await newGoal()
  const { result } = renderHook(() => useGoalTeam(goalId))
  await waitFor(() => expect(result.current.team).toBeTruthy())
  lose(`/goals/${goalId}/team/discussions`)
  await act(() => result.current.summon())
  expect(result.current.discussion?.id).toBe(server.records('teamDiscussions', userId)[0]!.id)
})

test('when the response is lost, a discussion repeated with feedback is still shown, and held only once', async () => {
  const { id: goalId } = await newGoal()
  const discussionId = await discuss(goalId)
  const { result } = renderHook(() => useTeamResolution({ goalId, discussionId }))
  lose(`/goals/${goalId}/team/discussions`)
  await act(async () => expect(await result.current.rediscuss('先养好膝盖')).toBe(true))
  const talks = server.records<{ id: string }>('teamDiscussions', userId)
  expect(talks).toHaveLength(2)
  expect(result.current.discussion.discussionId).toBe(talks.find(({ id }) => id !== discussionId)!.id)
  expect(result.current.discussion.resolution?.advice).toContain('先养好膝盖')
})

test('when the response is lost, an added expert is still shown in the team', async () => {
  const { id: goalId } = await newGoal()
  const { result } = renderHook(() => useGoalTeam(goalId))
  await waitFor(() => expect(result.current.team).toBeTruthy())
  const inTeam = result.current.team!.base.map(({ id }) => id)
  const expert = (await GoalsApi.getExpertAgents<{ id: string }[]>()).find(({ id }) => !inTeam.includes(id))!
  lose(`/goals/${goalId}/team/residents`)
  await act(() => result.current.addResident(expert.id))
  expect(result.current.team!.residents).toMatchObject([{ id: expert.id }])
})
