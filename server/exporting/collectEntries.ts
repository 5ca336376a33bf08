/** Collects the user's texts by kind and day. The export writes them into a file. */
import type { ChatCardData } from '../../src/chat/engine/cards/types.ts'
import { hasChatTokens, parseChatTokenSegments } from '../../src/chat/engine/messages/chatTokens.ts'
import { describeCard } from '../../src/chat/engine/summaries/describeCard.ts'
import { textWithBlocks } from '../assistant/blocks.ts'
import { asText } from '../http/readRequest.ts'
import { privateIds } from '../media.ts'
import { describeFolder, isPrivate, mediaIdsOf, messagesByTime, typedOrSpokenText, type Message } from '../messages.ts'
import { callRecordsOf } from '../resources/callRecords.ts'
import { listDiaries, type Diary } from '../resources/diaries.ts'
import { listGoals } from '../resources/goals.ts'
import { dayOfJotting, isJotting } from '../resources/notes.ts'
import { todosOf } from '../resources/todos.ts'
import { dayOf, userClock } from '../userClock.ts'
import type { World } from '../World.ts'

export interface ExportedEntry {
  /** YYYY-MM-DD */
  day: string
  /** Only for entries that last longer than a day. */
  lastDay?: string
  title: string
  text: string
  /**
   * True for diaries and replies. Other texts are shown as they were typed, as in the app: "2*3*4" keeps its asterisks.
   */
  isMarkdown?: boolean
  /**
   * The ids of the files and web pages that the entry shows or mentions. If one of them becomes private, the archive is
   * deleted.
   */
  fileIds: string[]
}

const box = (isDone: boolean, text: string): string => `${isDone ? '☑' : '☐'} ${text}`

type Part = string | null | undefined | false
const joined = (between: string, ...parts: Part[]): string => parts.filter(Boolean).join(between)
const lines = (...parts: Part[]): string => joined('\n\n', ...parts)

const messages = (world: World, userId: string, isWanted: (message: Message) => boolean) =>
  messagesByTime(world, userId).filter(isWanted)

/**
 * Matches a picture that 小汐 has drawn into a text. Its URL wouldn't work in the exported archive, so the picture is
 * removed from the text and added to the archive as a file.
 */
const DRAWN = /!\[[^\]]{0,1000}\]\([^)\s]{0,1000}\/api\/media\/([\w-]+)[^)]{0,1000}\)/g
const drawnIn = (text: string): string[] => Array.from(text.matchAll(DRAWN), ([, id]) => id!)
const withoutDrawn = (text: string): string => text.replace(DRAWN, '').trim()

const pagesOf = ({ card, cards }: Message): string[] =>
  [card, ...((cards ?? []) as unknown[])].flatMap((each) => {
    const { type, token } = (each ?? {}) as ChatCardData
    return type === 'webpage' && typeof token === 'string' ? token : []
  })

const filesOf = (message: Message): string[] => [
  ...new Set([
    ...mediaIdsOf(message),
    ...(message.references ?? []).flatMap(({ fileId }) => fileId ?? []),
    ...drawnIn(message.content),
    ...pagesOf(message),
  ]),
]

/** The text of a message, with a description of the cards in it. */
function wordsOf(message: Message): string {
  const { voiceText, cards } = message
  const content = textWithBlocks(message)
  if (!hasChatTokens(content)) return withoutDrawn(typedOrSpokenText({ content, voiceText }))
  const known = (cards ?? []) as ChatCardData[]
  const parts = parseChatTokenSegments(content).map((part) => {
    if (part.type === 'text') return withoutDrawn(part.content)
    const card = part.type === 'card' && known.find((each) => Object.values(each).includes(part.cardKey))
    return card && describeCard(card)
  })
  return lines(...parts)
}

function placeOf({ type, locationName, address, latitude, longitude }: Message): string {
  if (type !== 'location') return ''
  return joined(' ', asText(locationName), asText(address)) || `位置 ${Number(latitude)}, ${Number(longitude)}`
}

/** The text of a message. If it has none, its card, place or folder is described instead. */
function textOf(world: World, message: Message): string {
  const { userId, folderId, card } = message
  if (isPrivate(world, message)) return HIDDEN
  const shown = folderId ? describeFolder(world, userId, folderId) : card
  const words = wordsOf(message) || (shown ? describeCard(shown as ChatCardData) : '')
  return lines(words, placeOf(message)) || (privateIds(world, userId, filesOf(message)).length ? HIDDEN : '')
}

const HIDDEN = '隐私内容'

const speakerOf = (role: string): string => (role === 'user' ? '我' : '小汐')

/** In the chat a call is only a card. The export also has its transcript and recording. */
function withCall(world: World, message: Message): Message {
  const call = callRecordsOf(world).find(message.userId, asText((message.card as ChatCardData | undefined)?.id))
  if (!call) return message
  const said = call.transcript.map(({ role, content }) => `${speakerOf(role)}：${content}`)
  return { ...message, audioFileId: call.audioFileId, content: lines(describeCard({ ...call, type: 'call' }), ...said) }
}

/** Sorts the diaries of a day by their time, or by the time of writing if they have none. */
function inOrderOfDay(world: World, userId: string, diaries: Diary[]): Diary[] {
  const { time } = userClock(world, userId)
  const timeOf = (diary: Diary) => diary.time || time(diary.createdAt)
  return diaries.reverse().sort((one, other) => timeOf(one).localeCompare(timeOf(other)))
}

/** Stands for a missing last day. Days are compared as texts, and this text comes after every date. */
const NO_END = '9'

type Collect = (world: World, userId: string) => ExportedEntry[]

export const EXPORTED_KINDS: Readonly<Record<string, { label: string; collect: Collect }>> = {
  diary: {
    label: '日记',
    collect: (world, userId) =>
      inOrderOfDay(world, userId, listDiaries(world, userId)).map((diary) => ({
        day: diary.date.slice(0, 10),
        title: joined(' · ', joined(' ', diary.date.slice(0, 10), diary.time), diary.mood, diary.location),
        text: lines(withoutDrawn(diary.content), diary.tags.map((tag) => `#${tag}`).join(' ')),
        fileIds: [...new Set([...diary.imageIds, ...drawnIn(diary.content)])],
        isMarkdown: true,
      })),
  },
  note: {
    label: '随记',
    collect: (world, userId) => {
      const clock = userClock(world, userId)
      return messages(world, userId, isJotting).map((note) => {
        const day = dayOfJotting(note, clock)
        return { day, title: `${day} ${clock.time(note.createdAt)}`, text: textOf(world, note), fileIds: filesOf(note) }
      })
    },
  },
  goal: {
    label: '目标',
    collect: (world, userId) => {
      const clock = userClock(world, userId)
      return listGoals(world, userId).map((goal) => ({
        day: dayOf(clock, goal.createdDate) ?? clock.day(goal.createdAt),
        lastDay: dayOf(clock, goal.completedDate) ?? NO_END,
        title: goal.title,
        text: lines(
          goal.description,
          goal.targetDate && `截止 ${dayOf(clock, goal.targetDate) ?? goal.targetDate}`,
          // The spaces at the end keep each key result on its own line in Markdown too.
          goal.keyResults.map(({ completed, text }) => box(completed, text)).join('  \n'),
          // Only for completed goals, as in the app.
          ...(goal.completedDate
            ? [goal.why && `WHY：${goal.why}`, goal.how && `HOW：${goal.how}`, goal.what && `WHAT：${goal.what}`]
            : []),
        ),
        fileIds: [],
      }))
    },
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
      return messages(world, userId, ({ source }) => source === 'chat').map((each) => {
        const message = withCall(world, each)
        const day = clock.day(message.createdAt)
        const title = `${speakerOf(message.role)} · ${day} ${clock.time(message.createdAt)}`
        const isMarkdown = message.role !== 'user'
        return { day, title, text: textOf(world, message), fileIds: filesOf(message), isMarkdown }
      })
    },
  },
}

export interface ExportRequest {
  types: string[]
  /** Both days are included. If one is missing, there is no limit on that side. */
  startDate?: string
  endDate?: string
}

export const collectEntries = (world: World, userId: string, request: ExportRequest) =>
  request.types.map((type) => {
    const { startDate = '', endDate = NO_END } = request
    const { label, collect } = EXPORTED_KINDS[type]!
    const entries = collect(world, userId).filter(({ day, lastDay = day }) => lastDay >= startDate && day <= endDate)
    return { type, label, entries: entries.sort((one, other) => one.day.localeCompare(other.day)) }
  })

export type ExportedSection = ReturnType<typeof collectEntries>[number]
