import type { Todo } from '@/services/TodosApi'

/** When a todo is planned: "14:00 - 15:30"; empty for any time of its day. */
export const timeText = ({ time, endTime }: Todo): string => [time, time && endTime].filter(Boolean).join(' - ')
