import { formatMonthDayTime } from '@/core/text/dateTexts'
import type { Project } from '@/services/ProjectsApi'
import { Button } from '@/ui/form/Button'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { EmptyState } from '@/ui/page/EmptyState'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import { formatProjectCounts } from '../projectTexts'
import { useProjects } from '../useProjects'
import { isDiskExpired } from './projectDeletion'

interface ProjectArchiveSheetProps {
  onClose: () => void
  /** It is being restored or deleted. */
  busyId?: string
  onRestore: (project: Project) => void
  onDelete: (project: Project) => void
}

/** Projects that were put away. Open as long as it is drawn. */
export function ProjectArchiveSheet({ onClose, busyId, onRestore, onDelete }: ProjectArchiveSheetProps) {
  const archive = useProjects({ archived: true })
  const count = archive.projects.length
  return (
    <BottomSheet
      open
      onClose={onClose}
      title="已归档"
      ariaLabel="已归档项目"
      subtitle={count ? `共 ${count} 个项目` : undefined}
    >
      <ListStates
        query={archive}
        failed="已归档项目加载失败"
        offline="联网后打开过归档，断网也能查看"
        empty={
          <EmptyState
            icon={VelmorineProject}
            title="还没有归档的项目"
            hint="长按项目卡选择「归档」，之后可以在这里恢复"
          />
        }
      >
        {(projects) => (
          <ListGroup isPlain className="pt-2">
            {projects.map((project) => (
              <ListRow
                key={project.id}
                title={project.name}
                description={
                  <>
                    {formatProjectCounts(project)} · 归档于{' '}
                    {formatMonthDayTime(project.archivedAt ?? project.createdAt) || '—'}
                    {isDiskExpired(project.disk) && <span className="text-warning"> · 旧磁盘已到期</span>}
                  </>
                }
                control={
                  <span className="flex shrink-0 gap-2">
                    <Button
                      variant="secondary"
                      size="sm"
                      aria-label={`恢复 ${project.name}`}
                      busy={busyId === project.id}
                      onClick={() => onRestore(project)}
                    >
                      恢复
                    </Button>
                    <Button
                      variant="destructive"
                      size="sm"
                      aria-label={`删除 ${project.name}`}
                      disabled={busyId === project.id}
                      onClick={() => onDelete(project)}
                    >
                      删除
                    </Button>
                  </span>
                }
              />
            ))}
          </ListGroup>
        )}
      </ListStates>
    </BottomSheet>
  )
}
