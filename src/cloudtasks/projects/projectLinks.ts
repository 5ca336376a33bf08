import { actionSegmentHref, PROJECT_TASK_NEW_PATH } from '@/core/pages/actionHub'

/** The projects section of the task list. */
export const PROJECTS_HREF = actionSegmentHref('tasks', 'projects')

export const projectHref = (id: string): string => `/project-detail?id=${encodeURIComponent(id)}`
export const projectConversationHref = (id: string): string => `/project-conversation?id=${encodeURIComponent(id)}`
export const newProjectTaskHref = (projectId?: string): string =>
  `${PROJECT_TASK_NEW_PATH}${projectId ? `?projectId=${encodeURIComponent(projectId)}` : ''}`
