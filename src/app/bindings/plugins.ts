import type { FeatureBindings } from './FeatureBindings'
import { card } from './lazyParts'

export const plugins: FeatureBindings = {
  cards: {
    finance: card(() => import('@/plugins/finance/FinanceCard'), 'FinanceCard'),
    habit: card(() => import('@/plugins/habits/HabitCard'), 'HabitCard'),
  },
}
