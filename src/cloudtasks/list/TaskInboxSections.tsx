import { useEffect, useRef, useState } from 'react'
import { resolveActionTaskView } from '@/core/pages/actionHub'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { Surface } from '@/ui/overlays/Surface'
import type { useProjectTasks } from '../projects/list/useProjectTasks'
import { WorkspaceSection } from '../projects/manage/WorkspaceSection'

interface TaskInboxSectionsProps {
  isActive: boolean
  workspace: ReturnType<typeof useProjectTasks>
}

/** What stands between the tasks that go on and those that are over. An address may lead to one of its rows. */
export function TaskInboxSections({ isActive, workspace }: TaskInboxSectionsProps) {
  const { search } = useSegmentLocation()
  const query = new URLSearchParams(search)
  const [seg, taskview, taskId] = ['seg', 'taskview', 'taskId'].map((name) => query.get(name))
  const view = resolveActionTaskView({ seg, taskview, taskId })
  const [isWorkspaceOpen, setIsWorkspaceOpen] = useState(false)
  const block = useRef<HTMLElement>(null)
  const wanted = isActive && view === 'projects' ? search : undefined
  const [followed, setFollowed] = useState<string>()
  if (wanted !== followed) {
    setFollowed(wanted)
    if (wanted !== undefined) setIsWorkspaceOpen(true)
  }
  useEffect(() => {
    if (wanted === undefined) return undefined
    const frame = requestAnimationFrame(() => block.current?.scrollIntoView({ block: 'nearest' }))
    return () => cancelAnimationFrame(frame)
  }, [wanted])
  return (
    <section ref={block} aria-label="工作区与定时">
      <h2 className="px-1 pb-2 text-xs text-muted-foreground">工作区与定时</h2>
      <Surface className="overflow-hidden rounded-card">
        <WorkspaceSection
          workspace={workspace}
          isOpen={isWorkspaceOpen}
          onToggle={() => setIsWorkspaceOpen(!isWorkspaceOpen)}
        />
      </Surface>
    </section>
  )
}
