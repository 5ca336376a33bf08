import type { FeatureBindings } from './FeatureBindings'

const tools = () => import('@/records/planning/focus/focusTools')

export const focus: FeatureBindings = {
  deviceTools: {
    control_app_focus: async () => (await tools()).controlFocus,
    start_app_todo_focus: async () => (await tools()).startTodoFocus,
  },
}
