import type { ChatMessage } from '@/chat/engine/types'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses } from '@/services/remoteJobStatus'

type Rounds = Readonly<Partial<Record<string, RemoteJob[]>>>

/** Where the rounds of a task are shown in its conversation. */
export interface ActivityFeeds {
  /** The rounds that are shown before a message, by the message's id. */
  before: Rounds
  after: Rounds
  tail: RemoteJob[]
}

const timeOf = (text: string | null | undefined): number => Date.parse(text ?? '')

export function buildActivityFeeds(
  all: readonly RemoteJob[],
  messages: readonly ChatMessage[],
  { isCut = false } = {},
): ActivityFeeds {
  // If the oldest messages aren't loaded, their rounds are left out. Otherwise these would all be shown at the top.
  const rounds = isCut ? all.filter((round) => !isBefore(messages, round)) : all
  const feeds = { before: {} as Record<string, RemoteJob[]>, after: {} as Record<string, RemoteJob[]> }
  const tail: RemoteJob[] = []
  rounds.forEach((round, index) => {
    const at = placeOf(round, index, messages)
    if (at === undefined) tail.push(round)
    else {
      const [place, message] = at ? (['after', messages[at - 1]!] as const) : (['before', messages[0]!] as const)
      ;(feeds[place][message.id] ??= []).push(round)
    }
  })
  return { ...feeds, tail }
}

/** The index of the message before which the round is shown; `undefined` for the end. */
function placeOf(round: RemoteJob, index: number, messages: readonly ChatMessage[]): number | undefined {
  if (!messages.length || ActiveJobStatuses.includes(round.status)) return undefined
  const named = messages.findIndex(({ id }) => id === round.messageId)
  if (named >= 0) return named
  const requests = messages.filter(({ role }) => role === 'user')
  const request = requests[index]
  if (request && fits(request, round)) {
    const asked = messages.indexOf(request)
    const reply = messages.findIndex(({ role }, at) => at > asked && role === 'assistant')
    return reply < 0 ? asked + 1 : reply
  }
  const start = timeOf(round.startedAt || round.createdAt)
  const later = messages.findIndex(({ timestamp }) => timeOf(timestamp) > start)
  return later < 0 ? undefined : later
}

/** Whether a round had ended before the first of these messages was written, and none of them belongs to it. */
function isBefore(messages: readonly ChatMessage[], { messageId, completedAt }: RemoteJob): boolean {
  return timeOf(completedAt) < timeOf(messages[0]?.timestamp) && !messages.some(({ id }) => id === messageId)
}

/** Whether a message was written before the round had ended. */
function fits({ timestamp }: ChatMessage, { completedAt, startedAt }: RemoteJob): boolean {
  const end = timeOf(completedAt || startedAt)
  return !Number.isNaN(timeOf(timestamp)) && (Number.isNaN(end) || timeOf(timestamp) <= end)
}
