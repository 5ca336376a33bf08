import { useToday } from '@/core/activity/useToday'
import type { Project } from '@/services/ProjectsApi'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { formatLatestTaskTime, formatProjectCounts, formatRepoLabel } from './projectTexts'

/** Only web addresses become links. A `javascript:` URL would run a script on this page. */
const isWebAddress = (address: string): boolean => /^https?:\/\//i.test(address)

export function ProjectInfo({ project }: { project: Project }) {
  const { name, isDefault, description, lastTaskAt, repoUrl, repoBranch } = project
  const repository = formatRepoLabel(repoUrl)
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1.5 text-sm">
      <h1 className="flex items-center gap-2 text-lg font-semibold">
        <VelmorineProject size={24} aria-hidden className="shrink-0" />
        <span className="truncate">{name}</span>
        {isDefault && <StatusBadge>默认</StatusBadge>}
      </h1>
      <p className="text-xs text-muted-foreground tabular-nums">
        {formatProjectCounts(project)} · {formatLatestTaskTime(lastTaskAt, useToday())}
      </p>
      <p className="wrap-anywhere whitespace-pre-wrap">{description || '还没有项目描述'}</p>
      {repository && (
        <p className="flex items-center gap-2">
          <span className="shrink-0 text-muted-foreground">代码仓库</span>
          {repoUrl && isWebAddress(repoUrl) ? (
            <a
              href={repoUrl}
              target="_blank"
              rel="noopener noreferrer"
              className="min-w-0 truncate text-primary hover:underline"
            >
              {repository}
            </a>
          ) : (
            <span className="min-w-0 truncate">{repository}</span>
          )}
          {repoBranch && <StatusBadge>{repoBranch}</StatusBadge>}
        </p>
      )}
    </div>
  )
}
