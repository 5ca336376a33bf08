import { GoalsApi } from '@/services/GoalsApi'
import type { GoalTeam, TeamDiscussion } from './useGoalTeam'

const readDiscussions = async (goalId: string) => (await GoalsApi.getGoalTeam<GoalTeam>(goalId)).discussions ?? []

/**
 * Starts a discussion of the experts, but not twice. A discussion takes so long that the request may time out while it
 * continues. `find` then looks in the history for a discussion that wasn't there before.
 */
export async function startDiscussionOnce<Answer>(
  goalId: string,
  start: (find: () => Promise<TeamDiscussion | undefined>) => Promise<Answer>,
): Promise<Answer> {
  const before = await readDiscussions(goalId)
  return start(async () => {
    const made = (await readDiscussions(goalId)).find(({ id }) => !before.some((known) => known.id === id))
    return made && GoalsApi.getTeamDiscussion<TeamDiscussion>(goalId, made.id)
  })
}
