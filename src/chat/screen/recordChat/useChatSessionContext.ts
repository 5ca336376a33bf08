import type { ChatCardData } from '@/chat/engine/cards/types'
import type { DiaryChatContext, GoalChatContext } from '@/chat/engine/history/sessionGreeting'
import { recordChatKey } from '@/chat/engine/scopeKeys'
import { isNotFound } from '@/core/http/ApiError'
import { copyResultFlags } from '@/core/http/localFallback'
import { dayName } from '@/core/text/calendarDays'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { GoalsApi, type Goal } from '@/services/GoalsApi'

/** The record that a conversation is about, in the forms that the page and the requests need. */
export interface ChatSessionContext {
  /** The title of the page. Default: the name of the assistant. */
  title?: string
  /** The card of the record, with which the conversation begins. */
  initialCard: ChatCardData | null
  diaryContext?: DiaryChatContext
  goalContext?: GoalChatContext
  /** The key under which the chat stores what isn't sent yet. */
  storageKey?: string
  /** The diary itself, which is shown above the composer. */
  diary?: DiaryEntry
}

const SCENE_TITLES: Partial<Record<string, string>> = {
  'goal-create': '目标教练',
  'goal-discovery': '目标洞察',
  'star-insight': '星图洞察',
}

/**
 * The scene tells the assistant what a chat is about. It is "diary" for the session "diary:1". Some sessions, such as
 * "star-insight", have the scene itself as their id.
 */
export function chatSceneOf(sessionId: string): string | undefined {
  const [, record] = /^(diary|goal):./.exec(sessionId) ?? []
  return record ?? (SCENE_TITLES[sessionId] && sessionId)
}

type ChatRecord = { kind: 'diary'; diary: DiaryEntry } | { kind: 'goal'; goal: Goal }

async function readRecord(kind: string, id: string): Promise<ChatRecord> {
  if (kind === 'diary') {
    const diary = await DiariesApi.getById(id)
    return copyResultFlags(diary, { kind, diary })
  }
  const goal = await GoalsApi.getById(id)
  return copyResultFlags(goal, { kind: 'goal', goal })
}

/**
 * Reads the record that a conversation is about. The result is cached for each session and each user, so a late
 * response can't appear in a conversation that was opened later.
 */
export function useChatSessionContext(sessionId: string, scene = chatSceneOf(sessionId)) {
  const kind = scene === 'diary' || scene === 'goal' ? scene : undefined
  const id = kind ? sessionId.slice(sessionId.indexOf(':') + 1) : ''
  const { data, error, isInitialLoading } = useLocalFirstQuery<ChatRecord>({
    key: [kind === 'diary' ? 'diaries' : 'goals', 'chat', id],
    fetcher: () => readRecord(kind!, id),
    offlineFallback: () => readRecord(kind!, id),
    enabled: Boolean(id),
  })
  const known = data && describeRecord(data)
  // A deleted record is still in the cache, but must not be shown. If the conversation has a card of it, the card says
  // that it was deleted.
  const context =
    known && !isNotFound(error)
      ? known
      : {
          title: SCENE_TITLES[scene ?? ''],
          initialCard: known?.initialCard ? { ...known.initialCard, deleted: true } : null,
        }
  return { ...(context as ChatSessionContext), isLoading: isInitialLoading }
}

function describeRecord(record: ChatRecord): ChatSessionContext {
  if (record.kind === 'diary') {
    const { diary } = record
    const { id, content, date, mood, location, tags } = diary
    const time = diary.time ?? ''
    return {
      title: `${dayName(date.slice(0, 10), toLocalDateKey())}的日记`,
      initialCard: {
        type: 'diary',
        id,
        content: content.slice(0, 200),
        date,
        time,
        mood,
        location,
        tags: tags ?? [],
        images: diary.images?.slice(0, 3),
      },
      diaryContext: { id, content, title: date, time },
      storageKey: recordChatKey('diary', diary),
      diary,
    }
  }
  const { id, title, description, progress = 0, color, category } = record.goal
  const { targetDate, isActive, completedDate, lastUpdate } = record.goal
  return {
    title,
    initialCard: {
      type: 'goal',
      id,
      title,
      description,
      progress,
      color: color ?? '#6366f1',
      category,
      // The card calculates the remaining days from this date. The goal's own `daysLeft` is from the day on which the
      // goal was created.
      targetDate,
      isActive,
      completedDate,
      lastUpdate,
    },
    goalContext: { id, title, description: description ?? undefined },
    storageKey: recordChatKey('goal', record.goal),
  }
}
