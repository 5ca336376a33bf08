/** What a user has written, as the archive shows it: by kind, oldest day first. */
import { describeCard } from '../../src/chat/engine/summaries/describeCard.ts'
import { mediaIdsOf, messagesOf, type Message } from '../messages.ts'
import { listDiaries } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import { dayOfNote, isJotting } from '../resources/notes.ts'
import { todosOf } from '../resources/todos.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'

export interface ExportedEntry {
  /** YYYY-MM-DD */
  day: string
  title: string
  /** Markdown. */
  text: string
  fileIds: string[]
}

const box = (isDone: boolean, text: string): string => `- ${isDone ? '☑' : '☐'} ${text}`

type Part = string | null | undefined | false
const joined = (between: string, ...parts: Part[]): string => parts.filter(Boolean).join(between)
const lines = (...parts: Part[]): string => joined('\n\n', ...parts)

const messages = (world: World, userId: string, isWanted: (message: Message) => boolean) =>
  messagesOf(world).all(userId).filter(isWanted)

/** Some messages are a card and no words. */
const textOf = ({ content, card }: Message): string =>
  content || (card ? describeCard(card as Parameters<typeof describeCard>[0]) : '')

type Collect = (world: World, userId: string) => ExportedEntry[]

export const EXPORTED_KINDS: Readonly<Record<string, { label: string; collect: Collect }>> = {
  diary: {
    label: '日记',
    collect: (world, userId) =>
      listDiaries(world, userId).map((diary) => ({
        day: diary.date.slice(0, 10),
        title: joined(' · ', joined(' ', diary.date.slice(0, 10), diary.time), diary.mood, diary.location),
        text: lines(diary.content, diary.tags.map((tag) => `#${tag}`).join(' ')),
        fileIds: diary.imageIds,
      })),
  },
  note: {
    label: '随记',
    collect: (world, userId) => {
      const clock = userClock(world, userId)
      return messages(world, userId, isJotting).map((note) => {
        const day = dayOfNote(note, clock)
        return { day, title: `${day} ${clock.time(note.timestamp)}`, text: textOf(note), fileIds: mediaIdsOf(note) }
      })
    },
  },
  goal: {
    label: '目标',
    collect: (world, userId) =>
      listGoals(world, userId).map((goal) => ({
        day: goal.createdDate?.slice(0, 10) ?? userClock(world, userId).day(goal.createdAt),
        title: goal.title,
        text: lines(
          goal.description,
          goal.targetDate && `截止 ${goal.targetDate.slice(0, 10)}`,
          goal.keyResults.map(({ completed, text }) => box(completed, text)).join('\n'),
          // Before a goal is completed, its page asks for none of them.
          ...(goal.completedDate
            ? [goal.why && `WHY：${goal.why}`, goal.how && `HOW：${goal.how}`, goal.what && `WHAT：${goal.what}`]
            : []),
        ),
        fileIds: [],
      })),
  },
  todo: {
    label: '待办',
    collect: (world, userId) =>
      todosOf(world)
        .all(userId)
        .map((todo) => ({
          day: todo.date.slice(0, 10),
          title: joined(' ', todo.date.slice(0, 10), joined('-', todo.time, todo.time && todo.endTime)),
          text: box(todo.completed, todo.title),
          fileIds: [],
        })),
  },
  chat: {
    label: '聊天',
    collect: (world, userId) => {
      const clock = userClock(world, userId)
      return messages(world, userId, ({ source }) => source === 'chat').map((message) => {
        const day = clock.day(message.timestamp)
        const title = `${message.role === 'user' ? '我' : '小汐'} · ${day} ${clock.time(message.timestamp)}`
        return { day, title, text: textOf(message), fileIds: mediaIdsOf(message) }
      })
    },
  },
}

export interface ExportRequest {
  types: string[]
  /** Both days are included; one left out sets no bound. */
  startDate?: string
  endDate?: string
}

export const collectEntries = (world: World, userId: string, { types, startDate = '', endDate = '9' }: ExportRequest) =>
  types.map((type) => {
    const { label, collect } = EXPORTED_KINDS[type]!
    const entries = collect(world, userId).filter(({ day }) => day >= startDate && day <= endDate)
    return { type, label, entries: entries.sort((one, other) => one.day.localeCompare(other.day)) }
  })

export type ExportedSection = ReturnType<typeof collectEntries>[number]
