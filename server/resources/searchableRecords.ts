/** The kinds of records that can be found: by the search, and by 小汐 when it answers questions. */
import { stripChatTokens } from '../../src/chat/engine/messages/chatTokens.ts'
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { scheduledTasksOf } from '../cloudtasks/scheduled/tasks.ts'
import { searchGroups } from '../groups/groupMessageText.ts'
import { asText } from '../http/readRequest.ts'
import { mediaOf, mediaUrlAt } from '../media.ts'
import { withoutCompanions } from '../media/livePhotos.ts'
import { memoriesOf } from '../memory/memories.ts'
import { isPrivate, messagesOf } from '../messages.ts'
import { billsOf } from '../plugins/finance/bills.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { callRecordsOf, momentOfCall } from './callRecords.ts'
import { digestsOf, textOfDigest } from './dailyDigest.ts'
import { listDiaries } from './diaries.ts'
import { listGoals } from './goals.ts'
import { todosOf } from './todos.ts'
import { isNotDeleted } from './trash.ts'
import { webPagesOf } from './webPages.ts'

export interface SearchableRecord {
  id: string
  /** The text or the name of the record. */
  text: string
  /** YYYY-MM-DD, or a time in ISO format. */
  date: string
  /** More text that is searched but not shown. */
  besides?: string
  /** The time of a plan, or the amount of a bill. */
  detail?: string | null
  /** 小汐 has written this text. */
  isAnswer?: boolean
  /** More fields for the app. Their URLs begin with `origin`, which is the server's address as the app uses it. */
  extra?: (origin: string) => Fields
}

const messages =
  (source: string) =>
  (world: World, userId: string): SearchableRecord[] =>
    messagesOf(world)
      .all(userId)
      .filter((message) => message.source === source && message.content && !isPrivate(world, message))
      .map(({ id, role, content, date, createdAt, sessionId, audioFileId, duration }) => ({
        id,
        // Tokens such as `[[card:…]]` are removed, because they only mark the place of a card.
        text: stripChatTokens(content),
        date: asText(date).slice(0, 10) || createdAt,
        isAnswer: role === 'assistant',
        extra(origin) {
          const voice = audioFileId ? mediaOf(world).find(userId, audioFileId) : undefined
          return { sessionId, audioUrl: voice && mediaUrlAt(world, origin, voice.id), duration }
        },
      }))

const files =
  (type: string) =>
  (world: World, userId: string): SearchableRecord[] =>
    withoutCompanions(mediaOf(world).all(userId).filter(isNotDeleted))
      .filter((media) => media.type === type)
      .map(({ id, filename, createdAt, locationName: location, aiDescription, shotAt = null }) => ({
        id,
        text: filename,
        date: createdAt,
        // Few people name their photos, so the place and the description are searched too.
        besides: [location, aiDescription].filter(Boolean).join(' '),
        extra(origin) {
          const url = mediaUrlAt(world, origin, id)
          // The image viewer opens the picture from these fields.
          return type === 'image' ? { thumbnailUrl: url, imageUrl: url, location, shotAt } : {}
        },
      }))

export const SEARCHABLE_RECORDS = {
  memory: (world, userId) =>
    memoriesOf(world)
      .all(userId)
      .map(({ id, content, createdAt }) => ({ id, text: content, date: createdAt })),
  diary: (world, userId) =>
    listDiaries(world, userId).map(({ id, content, date, location, tags }) => ({
      id,
      // Formatting is removed, so that the search for 风大 also finds **风**大.
      text: markdownToPlainText(content),
      date: date.slice(0, 10),
      besides: [location, ...tags].filter(Boolean).join(' '),
      extra: () => ({ location }),
    })),
  note: messages('daily_note'),
  todo: (world, userId) =>
    todosOf(world)
      .all(userId)
      .map(({ id, title, date, time, completed }) => ({
        id,
        text: title,
        date,
        detail: time,
        extra: () => ({ completed }),
      })),
  schedule: (world, userId) =>
    scheduledTasksOf(world)
      .all(userId)
      .filter(({ enabled }) => enabled)
      .map(({ id, title, createdAt, scheduleText }) => ({ id, text: title, date: createdAt, detail: scheduleText })),
  bill: (world, userId) =>
    billsOf(world)
      .all(userId)
      .map(({ id, description, category, amount, date }) => ({
        id,
        text: description || category,
        date,
        detail: `${amount} 元`,
      })),
  chat: messages('chat'),
  group: searchGroups,
  goal: (world, userId) =>
    listGoals(world, userId).map(({ id, title, description, createdAt }) => ({
      id,
      text: title,
      date: createdAt,
      besides: description,
    })),
  photo: files('image'),
  video: files('video'),
  attachment: files('file'),
  webpage: (world, userId) =>
    webPagesOf(world)
      .all(userId)
      .filter(isNotDeleted)
      .map(({ id, title, description, createdAt }) => ({ id, text: title, date: createdAt, besides: description })),
  call: (world, userId) =>
    callRecordsOf(world)
      .all(userId)
      .map((call) => ({
        id: call.id,
        text: call.summary || '语音通话',
        date: momentOfCall(call),
        besides: call.transcript.map(({ content }) => content).join(' '),
      })),
  digest: (world, userId) =>
    digestsOf(world, userId).map((pick) => ({
      id: pick.id,
      text: pick.pushContent,
      date: pick.date,
      besides: textOfDigest(pick),
    })),
} satisfies Record<string, (world: World, userId: string) => SearchableRecord[]>

export type Kind = keyof typeof SEARCHABLE_RECORDS
