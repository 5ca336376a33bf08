export const TASKS_PATH = '/tasks'

export const taskHref = (id: string): string => `${TASKS_PATH}/detail?id=${encodeURIComponent(id)}`

/** A project's tasks are made within it. */
export const newTaskHref = (projectId?: string): string =>
  `${TASKS_PATH}/new${projectId ? `?projectId=${encodeURIComponent(projectId)}` : ''}`
