import { useState } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import type { RemoteJob } from '@/services/RemoteJobsApi'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { JobRow } from '../rows/JobRow'
import { taskHref } from '../taskHref'

interface JobRowsProps {
  jobs: readonly RemoteJob[]
  isUnviewed: (job: RemoteJob) => boolean
  onHold: (job: RemoteJob) => void
}

/** Tasks in the order in which the server returns them. */
export function JobRows({ jobs, isUnviewed, onHold }: JobRowsProps) {
  const { mode, hasFinePointer } = useLayoutMode()
  const [activeId, setActiveId] = useState<string | null>(null)
  const { containerRef } = useListKeyboardNavigation({
    items: jobs.map(({ id }) => id),
    activeId,
    onActiveChange: setActiveId,
    onOpen: (id) => appRouter.push(taskHref(id)),
    enabled: hasFinePointer && isPcLayoutMode(mode),
  })
  return (
    <div ref={containerRef} className="grid grid-cols-[minmax(0,1fr)] gap-2">
      {jobs.map((job) => (
        <JobRow key={job.id} job={job} isUnviewed={isUnviewed(job)} isActive={job.id === activeId} onHold={onHold} />
      ))}
    </div>
  )
}
