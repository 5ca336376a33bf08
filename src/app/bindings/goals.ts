import { registerActionPane } from '@/records/planning/actionHub/actionPanes'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, segment } from './lazyParts'

export const goals: FeatureBindings = {
  pages: {
    '/goal-detail': page(() => import('@/records/planning/goals/detail/GoalDetailPage'), 'GoalDetailPage'),
    '/create-goal': page(() => import('@/records/planning/goals/create/CreateGoalPage'), 'CreateGoalPage'),
  },
  cards: {
    goal: card(() => import('@/records/planning/goals/list/GoalChatCard'), 'GoalChatCard'),
    goal_change_proposal: card(
      () => import('@/records/planning/cards/GoalChangeProposalCard'),
      'GoalChangeProposalCard',
    ),
    team: card(() => import('@/records/planning/cards/team/TeamResolutionCard'), 'TeamResolutionCard'),
  },
  cleaners: {
    目标草稿: async (userId) =>
      (await import('@/records/planning/goals/detail/storeAbandonedGoals')).goalDrafts.clear(userId),
  },
  unsent: {
    目标草稿: async () =>
      (await import('@/records/planning/goals/detail/storeAbandonedGoals')).goalDrafts.readAll().length,
  },
  sendUnsent: [async () => (await import('@/records/planning/goals/detail/GoalEditor')).waitForGoalSaves()],
  paneRecords: { goal: segment(() => import('@/records/planning/goals/detail/GoalDetailPane'), 'GoalDetailPane') },
  bind: () => {
    registerActionPane('goals', {
      Pane: segment(() => import('@/records/planning/goals/list/GoalsSegmentPane'), 'GoalsSegmentPane'),
      createLabel: '新建目标',
      searchHref: '/search?tab=goal',
    })
  },
}
