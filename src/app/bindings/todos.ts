import { registerActionPane } from '@/records/planning/actionHub/actionPanes'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, segment } from './lazyParts'

export const todos: FeatureBindings = {
  pages: {
    '/goals': page(() => import('@/records/planning/actionHub/ActionHubPage'), 'ActionHubPage'),
    '/todos': page(() => import('@/records/planning/todos/page/TodoPage'), 'TodoPage'),
  },
  cards: { todo: card(() => import('@/records/planning/cards/todo/TodoCalendarCard'), 'TodoCalendarCard') },
  paneRecords: { todo: segment(() => import('@/records/planning/todos/page/TodoDetail'), 'TodoDetail') },
  bind: () => {
    registerActionPane('todos', {
      Pane: segment(() => import('@/records/planning/todos/page/TodosPane'), 'TodosPane'),
      createLabel: '新建待办',
      searchHref: '/search?tab=todo',
    })
  },
}
