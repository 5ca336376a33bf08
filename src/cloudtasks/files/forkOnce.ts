import { isRefusal } from '@/core/http/ApiError'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'

type Fork = Parameters<typeof RemoteJobsApi.fork>[1]

/** The last one that got no answer: the server may have made it all the same. */
let unanswered: { text: string; since: number } | undefined

/** Tasks that an earlier call has given back: the same words may be another wish. */
const handedOut = new Set<string>()

const NEWEST = 5
/** Clocks differ. */
const TOLERANCE_MS = 60_000

/** Makes one task of a version, also when the answer was lost and the user tries again. Gives back its id. */
export async function forkOnce(taskId: string, fork: Fork): Promise<string> {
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
