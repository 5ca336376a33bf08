import type { ComponentProps } from 'react'
import type { Project } from '@/services/ProjectsApi'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { ArchivedSheet } from '../../rows/ArchivedSheet'
import { formatProjectCounts } from '../projectTexts'
import { useProjects } from '../useProjects'
import { isDiskExpired } from './projectDeletion'

type ProjectArchiveSheetProps = Pick<
  ComponentProps<typeof ArchivedSheet<Project>>,
  'busyId' | 'onRestore' | 'onDelete' | 'onClose'
>

/** The archived projects. The sheet is open while this component is rendered. */
export function ProjectArchiveSheet(props: ProjectArchiveSheetProps) {
  const archive = useProjects({ archived: true })
  return (
    <ArchivedSheet
      {...props}
      noun="项目"
      icon={VelmorineProject}
      hint="长按项目卡选择「归档」，之后可以在这里恢复"
      archive={archive}
      count={archive.data?.length}
      failed="已归档项目加载失败"
      describe={(project) => ({
        title: project.name,
        facts: formatProjectCounts(project),
        warning: isDiskExpired(project.disk) && '旧磁盘已到期',
      })}
    />
  )
}
