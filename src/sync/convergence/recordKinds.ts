import type { App } from './SimulatedTab'

/** How a kind of record is made, changed and removed in the app, and which of its fields are compared. */
interface RecordKind {
  /** The name of the server's table. */
  table: string
  /** The fields that the scenarios change. The first one contains the text that identifies the record. */
  fields: readonly string[]
  /** The fields that must be the same on every device in the end. */
  compared: readonly string[]
  /** Reads fields that are not direct properties of a row. */
  read?: Record<string, (row: Record<string, unknown>) => unknown>
  list: (app: App, userId: string) => Promise<object[]>
  create: (app: App, text: string, goalId?: string) => Promise<{ id: string }>
  edit: (app: App, id: string, changes: Record<string, string>) => Promise<unknown>
  remove: (app: App, id: string) => Promise<unknown>
}

/**
 * Whether a goal's first key result is completed. The scenarios switch this field on and off, to test how the app syncs
 * a field that gets an earlier value again.
 */
export const TICKED = 'ticked'
const DAY = '2024-05-01'

export const RECORD_KINDS = {
  diary: {
    table: 'diaries',
    fields: ['content', 'mood', 'location'],
    compared: ['content', 'mood', 'location', 'date', 'tags', 'time'],
    list: (app, userId) => app.diaryRepository.getByUserId(userId),
    create: (app, content) => app.DiariesApi.create({ content, date: `${DAY}T08:00:00.000Z` }),
    edit: (app, id, changes) => app.DiariesApi.update(id, changes),
    remove: (app, id) => app.DiariesApi.delete(id),
  },
  goal: {
    table: 'goals',
    fields: ['title', 'why', 'category', TICKED],
    compared: ['title', 'why', 'category', 'isActive', 'completedDate', TICKED],
    read: { [TICKED]: ({ keyResults }) => (keyResults as { completed: boolean }[])[0]?.completed },
    list: (app, userId) => app.goalRepository.getByUserId(userId),
    create: (app, title) => app.GoalsApi.create({ title, keyResults: [{ text: '第一步' }] }),
    async edit(app, id, { [TICKED]: ticked, ...changes }) {
      if (ticked === undefined) return app.GoalsApi.update(id, changes)
      const [first] = await app.goalRepository.getKeyResults(id)
      return app.GoalsApi.updateKeyResult(id, first!.id, { completed: ticked === 'true' })
    },
    remove: (app, id) => app.GoalsApi.delete(id),
  },
  todo: {
    table: 'todos',
    fields: ['title', 'time', 'endTime'],
    compared: ['title', 'time', 'endTime', 'date', 'completed', 'order', 'type'],
    list: (app, userId) => app.todoRepository.getByDate(userId, DAY),
    create: (app, title, goalId) => app.TodosApi.create(goalId ?? null, { title, date: DAY }),
    edit: (app, id, changes) => app.TodosApi.update(null, id, changes),
    remove: (app, id) => app.TodosApi.delete(null, id),
  },
  note: {
    table: 'messages',
    fields: ['content'],
    compared: ['content', 'goalId', 'type'],
    list: async (app, userId) =>
      (await app.noteMessageRepository.getRecentMessages(userId, { limit: 1000, offset: 0 })).messages,
    create: (app, content, goalId) => app.JottingsApi.createText({ content, goalId }),
    edit: (app, id, { content }) => app.JottingsApi.updateContent(id, content!),
    remove: (app, id) => app.JottingsApi.delete(id),
  },
  // Tags with the same name on several devices are the same tag.
  tag: {
    table: 'tags',
    fields: ['name', 'color'],
    compared: ['name', 'color'],
    list: (app, userId) => app.tagRepository.getByUserId(userId),
    create: (app, name) => app.tagRepository.create({ name }),
    edit: (app, id, { color }) => app.tagRepository.update(id, { color }),
    remove: (app, id) => app.tagRepository.delete(id),
  },
} satisfies Record<string, RecordKind>

export type Kind = keyof typeof RECORD_KINDS
export const KINDS = Object.keys(RECORD_KINDS) as Kind[]
export const kindOf = (kind: Kind): RecordKind => RECORD_KINDS[kind]
