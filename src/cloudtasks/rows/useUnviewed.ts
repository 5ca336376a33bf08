import { useEffect, useState } from 'react'
import { isJobUnviewed, subscribeJobSeen } from '@/services/jobSeen'
import type { RemoteJob } from '@/services/RemoteJobsApi'

/** Tells whether a task's result is still unread. The function is a new one each time the user has opened a task. */
export function useUnviewed(): (job: RemoteJob) => boolean {
  const [test, setTest] = useState<(job: RemoteJob) => boolean>(() => isJobUnviewed)
  useEffect(() => subscribeJobSeen(() => setTest(() => (job: RemoteJob) => isJobUnviewed(job))), [])
  return test
}
