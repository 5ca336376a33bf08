import { openRecordList } from '@/core/http/openRecordList'
import type { DiaryEntry } from './DiariesApi'
import type { Goal } from './GoalsApi'
import type { Tag } from './TagsApi'
import type { Todo } from './TodosApi'

/** Lists all records of a kind on the server. The sync copies them to this device. */
export const recordLists = {
  diaries: () => openRecordList<DiaryEntry>('/diaries'),
  goals: () => openRecordList<Goal>('/goals'),
  tags: () => openRecordList<Tag>('/tags'),
  todos: () => openRecordList<Todo>('/todos', { startDate: '2000-01-01', endDate: '2100-12-31' }),
}
