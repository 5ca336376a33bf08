/*
 * Supplies chat cards whose components live in other areas, such as records, calls and wellbeing,
 * and fills the chat's slot for notices. Importing this module loads none of the components,
 * because each sits behind a dynamic import. bindFeatures registers the cards first and then calls
 * bind for the slot.
 */
import { createElement, Suspense } from 'react'
import { registerNotice } from '@/chat/cards/content/noticeSlot'
import type { FeatureBindings } from './FeatureBindings'
import { card, part } from './lazyParts'

/**
 * The second argument is the name of the component in the imported module, so renaming the
 * component means changing it here too.
 */
const NoticeCard = part(() => import('@/home/notices/NoticeCard'), 'NoticeCard')

export const assistantCards: FeatureBindings = {
  cards: {
    breakthrough: card(() => import('@/records/planning/breakthrough/BreakthroughCard'), 'BreakthroughCard'),
    call: card(() => import('@/calls/records/CallCard'), 'CallCard'),
    daily_digest: card(() => import('@/home/digest/DailyDigestCard'), 'DailyDigestCard'),
    directory: card(() => import('@/drive/folders/DirectoryCard'), 'DirectoryCard'),
    drive_change_proposal: card(() => import('@/drive/folders/DriveChangeProposalCard'), 'DriveChangeProposalCard'),
    finance: card(() => import('@/plugins/finance/FinanceCard'), 'FinanceCard'),
    goal_change_proposal: card(
      () => import('@/records/planning/cards/GoalChangeProposalCard'),
      'GoalChangeProposalCard',
    ),
    habit: card(() => import('@/plugins/habits/HabitCard'), 'HabitCard'),
    meditation: card(() => import('@/wellbeing/mindfulness/MeditationCard'), 'MeditationCard'),
    schedule_task: card(() => import('@/cloudtasks/scheduled/ScheduleTaskCard'), 'ScheduleTaskCard'),
    team: card(() => import('@/records/planning/cards/team/TeamResolutionCard'), 'TeamResolutionCard'),
    webpage: card(() => import('@/workspace/webpages/card/WebPageCard'), 'WebPageCard'),
    workout: card(() => import('@/wellbeing/workouts/WorkoutCard'), 'WorkoutCard'),
  },
  // Uses createElement because a .ts file can't contain JSX. The Suspense gets null as its props
  // and so has no fallback: a notice takes up no space until its code is there.
  bind: () => registerNotice((message) => createElement(Suspense, null, createElement(NoticeCard, { message }))),
}
