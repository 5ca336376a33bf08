import { GoalsApi } from '@/services/GoalsApi'
import type { GoalTeam, TeamDiscussion } from './useGoalTeam'

const readTalks = async (goalId: string) => (await GoalsApi.getGoalTeam<GoalTeam>(goalId)).discussions ?? []

/**
 * Lets the experts talk, once. They take their time: the answer may be given up, and the talk stand in the history all
 * the same. Which one it is tells the history of before.
 */
export async function talkOnce<Answer>(
  goalId: string,
  talk: (find: () => Promise<TeamDiscussion | undefined>) => Promise<Answer>,
): Promise<Answer> {
  const before = await readTalks(goalId)
  return talk(async () => {
    const made = (await readTalks(goalId)).find(({ id }) => !before.some((known) => known.id === id))
    return made && GoalsApi.getTeamDiscussion<TeamDiscussion>(goalId, made.id)
  })
}
