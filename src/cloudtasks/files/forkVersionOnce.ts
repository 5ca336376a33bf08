import { isRefusal } from '@/core/http/ApiError'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'

type Fork = Parameters<typeof RemoteJobsApi.fork>[1]

/** The last request without a response. Before it is sent again, the app checks whether it has created a task. */
let unanswered: { text: string; since: number } | undefined

/** Tasks that earlier calls have returned. They aren't returned again: a user who repeats the text wants a new task. */
const handedOut = new Set<string>()

const NEWEST = 5
/** How far the clocks of the device and the server may differ. */
const TOLERANCE_MS = 60_000

/** Forks a version and returns the id of the new task. If the response is lost, trying again makes no second task. */
export async function forkVersionOnce(taskId: string, fork: Fork): Promise<string> {
  const text = JSON.stringify([taskId, fork])
  const earlier = unanswered?.text === text ? unanswered : undefined
  const since = earlier?.since ?? Date.now()
  const find = () => findFork(fork, since)
  try {
    const known = earlier && (await find())
    const id = known ?? (await RemoteJobsApi.fork(taskId, fork, find))
    unanswered = undefined
    handedOut.add(id)
    return id
  } catch (failure) {
    if (!isRefusal(failure)) unanswered = { text, since }
    throw failure
  }
}

async function findFork({ prompt }: Fork, since: number): Promise<string | undefined> {
  const { jobs } = await RemoteJobsApi.list({ sort: 'updated', limit: NEWEST })
  const recent = jobs.filter(({ id, createdAt }) => !handedOut.has(id) && Date.parse(createdAt) > since - TOLERANCE_MS)
  const threads = await Promise.all(recent.map(({ id }) => RemoteJobsApi.getThread(id)))
  return threads.find((thread) => thread.root.forkFrom && thread.prompt === prompt)?.root.id
}
