import { Hono } from 'hono'
import { specimen, type CardMaker } from '../assistant/newRecords.ts'
import { dayKey } from '../dayKey.ts'
import { habitRoutes, habitsOf } from '../resources/habits.ts'
import { pluginRoutes } from '../resources/plugins.ts'
import { userSkillRoutes } from '../resources/userSkills.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const habitCard: CardMaker = ({ world, turn }) => ({
  event: 'habit_created',
  card: {
    ...habitsOf(world).insert(turn.userId, {
      name: '早睡',
      icon: '🌙',
      frequencyType: 'daily',
      weeklyTarget: 7,
      isActive: true,
      creditReward: 5,
    }),
    type: 'habit',
  },
})

const finance = (fields: object): CardMaker =>
  specimen('finance_created', 'finance', { date: dayKey(), time: '12:26', ...fields })

export const plugins: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/plugins', pluginRoutes(world))
      .route('/user-skills', userSkillRoutes(world))
      .route('/habits', habitRoutes(world)),
  cards: {
    habit: habitCard,
    expense: finance({
      amount: 32,
      financeType: 'expense',
      category: '餐饮',
      subCategory: '午餐',
      description: '巷口牛肉面',
      location: '滨江路',
    }),
    finance: finance({ amount: 1234.5, financeType: 'income', category: '兼职', date: '2025-12-30', time: '17:05' }),
  },
}
