import type { FeatureBindings } from './FeatureBindings'
import { card, page } from './lazyParts'

export const cloudtasks: FeatureBindings = {
  pages: { '/tasks/detail': page(() => import('@/cloudtasks/RemoteJobChatPage'), 'RemoteJobChatPage') },
  cards: { schedule_task: card(() => import('@/cloudtasks/scheduled/ScheduleTaskCard'), 'ScheduleTaskCard') },
}
