import { useEffect, useState } from 'react'
import { isJobUnviewed, subscribeJobSeen } from '@/services/jobSeen'
import type { RemoteJob } from '@/services/RemoteJobsApi'

/**
 * Returns a function that tells whether a task's result is still unread. After the user has opened a task, a new
 * function is returned, so that lists are rendered again.
 */
export function useUnviewed(): (job: RemoteJob) => boolean {
  const [test, setTest] = useState<(job: RemoteJob) => boolean>(() => isJobUnviewed)
  useEffect(() => subscribeJobSeen(() => setTest(() => (job: RemoteJob) => isJobUnviewed(job))), [])
  return test
}
