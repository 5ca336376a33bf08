import type { FeatureBindings } from './FeatureBindings'
import { page, part } from './lazyParts'

const tools = () => import('@/records/planning/focus/focusTools')

export const focus: FeatureBindings = {
  pages: { '/focus': page(() => import('@/records/planning/focus/page/FocusTimerPage'), 'FocusTimerPage') },
  outboxSenders: {
    'focus-session': async () => (await import('@/records/planning/focus/recordFocusSession')).sendWaitingFocus,
  },
  hosts: [part(() => import('@/records/planning/focus/FocusConflictDialog'), 'FocusConflictDialog')],
  deviceTools: {
    control_app_focus: async () => (await tools()).controlFocus,
    start_app_todo_focus: async () => (await tools()).startTodoFocus,
  },
}
