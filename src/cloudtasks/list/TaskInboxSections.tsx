import { useEffect, useRef, useState, type ComponentProps } from 'react'
import { resolveActionTaskView } from '@/core/pages/actionHub'
import { useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { Surface } from '@/ui/overlays/Surface'
import type { useProjectTasks } from '../projects/list/useProjectTasks'
import { WorkspaceSection } from '../projects/manage/WorkspaceSection'
import { useSheetState } from '../rows/useSheetState'
import { ScheduleSection } from '../scheduled/ScheduleSection'

const ScheduledTasksSheet = lazySheet(
  async () => (await import('../scheduled/ScheduledTasksSheet')).ScheduledTasksSheet,
)

interface TaskInboxSectionsProps extends Pick<ComponentProps<typeof ScheduleSection>, 'schedule' | 'onOpenRule'> {
  isActive: boolean
  workspace: ReturnType<typeof useProjectTasks>
}

/**
 * Reads from the URL which section to open (projects or scheduled tasks), and whether to open the sheet with all
 * scheduled tasks.
 */
export function sectionIn(search: string) {
  const query = new URLSearchParams(search)
  const [seg, taskview, taskId] = ['seg', 'taskview', 'taskId'].map((name) => query.get(name))
  const wantsManager = !!taskId || query.get('systemTasks') === '1'
  const view = wantsManager ? 'scheduled' : resolveActionTaskView({ seg, taskview, taskId })
  return { wantsManager, section: view === 'projects' || view === 'scheduled' ? view : undefined }
}

/**
 * The sections for projects and for scheduled tasks. If the URL names one of them, it is opened and scrolled into view.
 */
export function TaskInboxSections({ isActive, workspace, schedule, onOpenRule }: TaskInboxSectionsProps) {
  const { search } = useSegmentLocation()
  const { wantsManager, section } = sectionIn(search)
  const [isWorkspaceOpen, setIsWorkspaceOpen] = useState(false)
  const [isScheduleOpen, setIsScheduleOpen] = useState(false)
  const [isManaging, setIsManaging] = useSheetState<true>(isActive)
  const block = useRef<HTMLElement>(null)
  const wanted = isActive && section ? search : undefined
  const [followed, setFollowed] = useState<string>()
  if (wanted !== followed) {
    setFollowed(wanted)
    if (wanted !== undefined) {
      if (section === 'projects') setIsWorkspaceOpen(true)
      else setIsScheduleOpen(true)
      if (wantsManager) setIsManaging(true)
    }
  }
  useEffect(() => {
    if (wanted === undefined) return undefined
    const frame = requestAnimationFrame(() => block.current?.scrollIntoView({ block: 'nearest' }))
    return () => cancelAnimationFrame(frame)
  }, [wanted])
  return (
    <section ref={block} aria-label="工作区与定时" className="scroll-mb-40">
      <h2 className="px-1 pb-2 text-xs text-muted-foreground">工作区与定时</h2>
      <Surface className="overflow-hidden rounded-card">
        <WorkspaceSection
          workspace={workspace}
          isOpen={isWorkspaceOpen}
          onToggle={() => setIsWorkspaceOpen(!isWorkspaceOpen)}
        />
        <ScheduleSection
          schedule={schedule}
          isOpen={isScheduleOpen}
          onToggle={() => setIsScheduleOpen(!isScheduleOpen)}
          onManage={() => setIsManaging(true)}
          onOpenRule={onOpenRule}
        />
      </Surface>
      {isManaging && <ScheduledTasksSheet onClose={() => setIsManaging(undefined)} />}
    </section>
  )
}
