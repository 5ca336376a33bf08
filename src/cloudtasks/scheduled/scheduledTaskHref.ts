import { actionSegmentHref } from '@/core/pages/actionHub'

export const scheduledTaskHref = (id: string): string =>
  `${actionSegmentHref('tasks', 'scheduled')}&taskId=${encodeURIComponent(id)}`
