import type { Todo } from '@/services/TodosApi'

/** A todo's planned time, such as "14:00 - 15:30". Empty if the todo has none. */
export const timeText = ({ time, endTime }: Todo): string => [time, time && endTime].filter(Boolean).join(' - ')
