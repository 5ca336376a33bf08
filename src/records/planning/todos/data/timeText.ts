import type { Todo } from '@/services/TodosApi'

/** A todo's planned time, such as "14:00 - 15:30"; null if it has none. */
export const timeTextOf = ({ time, endTime }: Pick<Todo, 'time' | 'endTime'>): string | null =>
  time && endTime ? `${time} - ${endTime}` : time
