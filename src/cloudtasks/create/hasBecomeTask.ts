import type { ChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'

/** How far the clocks of the device and the server may differ. */
const CLOCK_TOLERANCE_MS = 300_000
const LATEST = 10

/**
 * Whether a recent task was created from this draft. Called after the browser was closed while the task was being
 * created.
 */
export async function hasBecomeTask({ text, updatedAt }: ChatDraft): Promise<boolean> {
  const { jobs } = await RemoteJobsApi.list({ limit: LATEST, sort: 'updated' })
  const since = jobs.filter(({ createdAt }) => Date.parse(createdAt) > updatedAt - CLOCK_TOLERANCE_MS)
  // The settings of a skill may follow the text, so only the beginning is compared.
  const threads = await Promise.all(since.map(({ id }) => RemoteJobsApi.getThread(id)))
  return threads.some(({ prompt }) => prompt?.startsWith(text.trim()))
}
