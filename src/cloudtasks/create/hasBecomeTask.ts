import type { ChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'

/** Clocks of the device and the server may differ by as much. */
const CLOCK_TOLERANCE_MS = 300_000
const LATEST = 10

/** The browser was closed while a task was being made of a text: whether one of the latest tasks began with it. */
export async function hasBecomeTask({ text, updatedAt }: ChatDraft): Promise<boolean> {
  const { jobs } = await RemoteJobsApi.list({ limit: LATEST, sort: 'updated' })
  const since = jobs.filter(({ createdAt }) => Date.parse(createdAt) > updatedAt - CLOCK_TOLERANCE_MS)
  // The settings of a skill may stand behind the words.
  const threads = await Promise.all(since.map(({ id }) => RemoteJobsApi.getThread(id)))
  return threads.some(({ prompt }) => prompt?.startsWith(text.trim()))
}
