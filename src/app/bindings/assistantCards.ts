import { createElement, Suspense } from 'react'
import { registerNotice } from '@/chat/cards/content/noticeSlot'
import type { FeatureBindings } from './FeatureBindings'
import { part } from './lazyParts'

const NoticeCard = part(() => import('@/home/notices/NoticeCard'), 'NoticeCard')

export const assistantCards: FeatureBindings = {
  cards: {
    breakthrough: part(() => import('@/records/planning/breakthrough/BreakthroughCard'), 'BreakthroughCard'),
    call: part(() => import('@/voice/records/CallCard'), 'CallCard'),
    daily_digest: part(() => import('@/home/digest/DailyDigestCard'), 'DailyDigestCard'),
    directory: part(() => import('@/drive/folders/DirectoryCard'), 'DirectoryCard'),
    drive_change_proposal: part(() => import('@/drive/folders/DriveChangeProposalCard'), 'DriveChangeProposalCard'),
    finance: part(() => import('@/plugins/finance/FinanceCard'), 'FinanceCard'),
    goal_change_proposal: part(
      () => import('@/records/planning/cards/GoalChangeProposalCard'),
      'GoalChangeProposalCard',
    ),
    habit: part(() => import('@/plugins/habits/HabitCard'), 'HabitCard'),
    meditation: part(() => import('@/wellbeing/mindfulness/MeditationCard'), 'MeditationCard'),
    schedule_task: part(() => import('@/cloudtasks/scheduled/ScheduleTaskCard'), 'ScheduleTaskCard'),
    team: part(() => import('@/records/planning/cards/team/TeamResolutionCard'), 'TeamResolutionCard'),
    webpage: part(() => import('@/workspace/webpages/card/WebPageCard'), 'WebPageCard'),
    workout: part(() => import('@/wellbeing/workouts/WorkoutCard'), 'WorkoutCard'),
  },
  bind: () => registerNotice((message) => createElement(Suspense, null, createElement(NoticeCard, { message }))),
}
