import { isNotFound } from '@/core/http/ApiError'
import { getDataOwner } from '@/localdata/currentUser'
import { writeSeenTime } from './jobSeen'
import { RemoteJobsApi } from './RemoteJobsApi'

/** A server of an earlier version keeps no marks; it is not asked again in this run. */
let hasServerMarks = true

/** The user looks at the task: it is nothing new any more, here at once and on the other devices soon. */
export async function markJobSeen(id: string): Promise<void> {
  const owner = getDataOwner()
  writeSeenTime(id, Date.now())
  if (!hasServerMarks) return
  try {
    const seenAt = Date.parse((await RemoteJobsApi.markSeen(id)).lastSeenAt ?? '')
    // The server's clock decides: it also says when the task ended.
    if (seenAt && owner === getDataOwner()) writeSeenTime(id, seenAt)
  } catch (failure) {
    // It says the same of a task that was deleted on another device.
    if (isNotFound(failure))
      hasServerMarks = await RemoteJobsApi.getThread(id).then(
        () => false,
        () => true,
      )
  }
}
