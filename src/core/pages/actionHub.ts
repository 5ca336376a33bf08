/** The segments of the action page "/goals", and the views of its task segment. */
export const ACTION_SEGMENTS = ['tasks', 'todos', 'goals', 'habits'] as const
export type ActionSegment = (typeof ACTION_SEGMENTS)[number]
export const DEFAULT_ACTION_SEGMENT: ActionSegment = 'tasks'
export const ACTION_SEGMENT_LABELS: Record<ActionSegment, string> = {
  tasks: '任务',
  todos: '待办',
  goals: '目标',
  habits: '打卡',
}

export const ACTION_TASK_VIEWS = ['all', 'cloud', 'projects', 'scheduled'] as const
export type ActionTaskView = (typeof ACTION_TASK_VIEWS)[number]
export const DEFAULT_ACTION_TASK_VIEW: ActionTaskView = 'all'
/** @public */
export const ACTION_TASK_VIEW_LABELS: Record<ActionTaskView, string> = {
  all: '全部',
  cloud: '云任务',
  projects: '工作区',
  scheduled: '定时',
}

export const CLOUD_PC_PATH = '/cloud-pc'
export const PROJECT_TASK_NEW_PATH = '/project-conversation/new'

type QueryValue = string | null | undefined

export const isActionSegment = (value: unknown): value is ActionSegment =>
  (ACTION_SEGMENTS as readonly unknown[]).includes(value)

export const isActionTaskView = (value: unknown): value is ActionTaskView =>
  (ACTION_TASK_VIEWS as readonly unknown[]).includes(value)

export function actionSegmentHref(segment: ActionSegment, view: ActionTaskView = DEFAULT_ACTION_TASK_VIEW): string {
  if (segment !== 'tasks') return `/goals?seg=${segment}`
  return view === DEFAULT_ACTION_TASK_VIEW ? '/goals' : `/goals?seg=tasks&taskview=${view}`
}

/** Opens the sheet with the system tasks, the suggestions and the user's own timed tasks. */
export const SCHEDULE_SHEET_HREF = `${actionSegmentHref('tasks', 'scheduled')}&systemTasks=1`

/** Whether the URL selects something on the page. Otherwise the page opens as the user has left it. */
export const hasActionHubQuery = (query: URLSearchParams): boolean =>
  query.has('seg') || query.get('view') === 'goals' || query.has('taskview') || query.has('taskId')

/** The segment that a URL selects. Also understands URLs of earlier releases. */
export function resolveActionSegment(seg: QueryValue, view?: QueryValue): ActionSegment {
  if (isActionSegment(seg)) return seg
  if (seg === 'projects' || seg === 'scheduled') return 'tasks'
  return view === 'goals' ? 'goals' : DEFAULT_ACTION_SEGMENT
}

/** The view of the task segment that a URL selects. Also understands URLs of earlier releases. */
export function resolveActionTaskView(query: {
  taskview?: QueryValue
  seg?: QueryValue
  taskId?: QueryValue
}): ActionTaskView {
  const { taskview, seg, taskId } = query
  if (taskview === 'once') return 'cloud'
  if (taskview === 'tasks') return 'all'
  if (isActionTaskView(taskview)) return taskview
  if (seg === 'projects') return 'projects'
  return seg === 'scheduled' || taskId ? 'scheduled' : DEFAULT_ACTION_TASK_VIEW
}
