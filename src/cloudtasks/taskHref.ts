export const TASKS_PATH = '/tasks'

export const taskHref = (id: string): string => `${TASKS_PATH}/detail?id=${encodeURIComponent(id)}`

/** With `projectId`, the new task belongs to that project. */
export const newTaskHref = (projectId?: string): string =>
  `${TASKS_PATH}/new${projectId ? `?projectId=${encodeURIComponent(projectId)}` : ''}`
