import { isNotFound } from '@/core/http/ApiError'
import { getDataOwner } from '@/localdata/currentUser'
import { writeSeenTime } from './jobSeen'
import { RemoteJobsApi } from './RemoteJobsApi'

/** Older servers can't store when a task was seen. After the first failure they are not asked again. */
let hasServerMarks = true

/** Marks a task as seen: at once on this device, and through the server on the user's other devices. */
export async function markJobSeen(id: string): Promise<void> {
  const owner = getDataOwner()
  writeSeenTime(id, Date.now())
  if (!hasServerMarks) return
  try {
    const seenAt = Date.parse((await RemoteJobsApi.markSeen(id)).lastSeenAt ?? '')
    // `isJobUnviewed` compares this time with `completedAt`, which comes from the server's clock. So store the server's
    // time instead of the device's.
    if (seenAt && owner === getDataOwner()) writeSeenTime(id, seenAt)
  } catch (failure) {
    // A 404 means an older server, or a task that was deleted on another device. Reading the task tells which.
    if (isNotFound(failure))
      hasServerMarks = await RemoteJobsApi.getThread(id).then(
        () => false,
        () => true,
      )
  }
}
