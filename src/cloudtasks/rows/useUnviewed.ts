import { useEffect, useState } from 'react'
import { isJobUnviewed, subscribeJobSeen } from '@/services/jobSeen'
import type { RemoteJob } from '@/services/RemoteJobsApi'

/**
 * Returns a function that tells whether a task's result is still unread. It is replaced whenever the user has opened a
 * task.
 */
export function useUnviewed(): (job: RemoteJob) => boolean {
  const [test, setTest] = useState<(job: RemoteJob) => boolean>(() => isJobUnviewed)
  useEffect(() => subscribeJobSeen(() => setTest(() => (job: RemoteJob) => isJobUnviewed(job))), [])
  return test
}
