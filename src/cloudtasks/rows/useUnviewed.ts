import { useEffect, useState } from 'react'
import { isJobUnviewed, subscribeJobSeen } from '@/services/jobSeen'
import type { RemoteJob } from '@/services/RemoteJobsApi'

/** Whether a task has a result that nobody has looked at. Another function each time the user has opened one. */
export function useUnviewed(): (job: RemoteJob) => boolean {
  const [test, setTest] = useState<(job: RemoteJob) => boolean>(() => isJobUnviewed)
  useEffect(() => subscribeJobSeen(() => setTest(() => (job: RemoteJob) => isJobUnviewed(job))), [])
  return test
}
