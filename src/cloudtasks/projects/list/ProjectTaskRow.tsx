/*
 * Draws a project's conversation as a single button with a status icon, the title, the project's
 * name and the time of the last activity. The status decides the icon, its colours and whether it
 * spins. The icon is hidden from screen readers, which get the status label as text instead.
 */
import { cn } from '@/ui/cn'
import { jobStatusLook } from '../../rows/jobStatusLook'
import { conversationTitle, getConversationActivityAt, getConversationStatus } from '../turnTexts'
import { ProjectAndTime } from './ProjectAndTime'
import type { ProjectTask } from './useProjectTasks'

interface ProjectTaskRowProps {
  task: ProjectTask
  onOpen: () => void
}

/** A compact row for a project's conversation. */
export function ProjectTaskRow({ task: { project, conversation }, onOpen }: ProjectTaskRowProps) {
  // Renamed to `Icon` because JSX takes a tag in lower case for an HTML element.
  const { icon: Icon, label, tone, spins } = jobStatusLook(getConversationStatus(conversation))
  return (
    <button
      type="button"
      onClick={onOpen}
      className="flex min-h-touch w-full items-center gap-3 py-2.5 text-left hover:bg-fill"
    >
      <span title={label} className={cn('grid size-7 shrink-0 place-items-center rounded-inner', tone)}>
        <Icon size={16} aria-hidden className={cn(spins && 'animate-spin')} />
        <span className="sr-only">{label}</span>
      </span>
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 wrap-anywhere md:text-sm">
          {conversationTitle(conversation.title, conversation.latestTurn, '项目任务')}
        </span>
        <ProjectAndTime name={project.name} at={getConversationActivityAt(conversation)} />
      </span>
    </button>
  )
}
