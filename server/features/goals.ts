import { Hono } from 'hono'
import { EXPERT_LIBRARY, inventDiscussion } from '../goals/experts.ts'
import { goalDiscoveryRoutes } from '../goals/goalDiscovery.ts'
import { discussionCard, discussionsOf, goalTeamRoutes, latestDiscussion, type Discussion } from '../goals/goalTeams.ts'
import { teamDecisionRoutes } from '../goals/teamDecisions.ts'
import { goalProposalRoutes, proposeRemoval, type GoalProposal } from '../proposals/changeProposals.ts'
import { describeGoal, goalOf, goalsOf, type Goal } from '../resources/goals.ts'
import { sampleGoal } from '../scenes/sampleRecords.ts'
import type { CardMaker } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

const goalProposal: CardMaker = (writer) => {
  const goal = goalsOf(writer.world).find(writer.turn.userId, String(sampleGoal(writer).card.id))!
  return proposeRemoval(writer.world, goal, goal.keyResults.slice(0, 1), '这一条已经一个月没有动过，留着反而有压力。')
}

const team: CardMaker = (writer) => {
  const { world, turn } = writer
  const goal = goalsOf(world).find(turn.userId, String(sampleGoal(writer).card.id))!
  const discussion = discussionsOf(world).insert(turn.userId, { goalId: goal.id, ...inventDiscussion(goal) })
  const members = (discussion.participants as { id: string }[]).map((member) => member.id)
  // An expert who is already in the team can't be invited.
  const guests = EXPERT_LIBRARY.filter((expert) => !members.includes(expert.id)).slice(0, 1)
  const inviteCandidates = guests.map((guest) => ({ id: guest.id, name: guest.name }))
  return {
    event: 'team_resolution_card',
    card: { type: 'team', ...discussionCard(discussion, goal), inviteCandidates },
  }
}

export const goals: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/', goalTeamRoutes(world))
      .route('/', goalDiscoveryRoutes(world))
      .route('/', goalProposalRoutes(world))
      .route('/', teamDecisionRoutes(world)),
  cards: { 'goal-change': goalProposal, team },
  cardRecords: {
    goals: (_, goal: Goal) => describeGoal(goal),
    goalProposals(world, proposal: GoalProposal) {
      const goal = goalOf(world, proposal)
      return goal && { ...proposal, goalTitle: goal.title }
    },
    teamDiscussions(world, discussion: Discussion) {
      const goal = goalOf(world, discussion)
      return goal && discussionCard(latestDiscussion(world, discussion), goal)
    },
  },
}
