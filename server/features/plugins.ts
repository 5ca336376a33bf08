import { Hono } from 'hono'
import { apiKeyRoutes } from '../plugins/apiKeys.ts'
import { connectorRoutes } from '../plugins/connectors.ts'
import { feishuPage, feishuSessionRoutes } from '../plugins/feishuAuthorization.ts'
import { billCard, financeRoutes, type Bill } from '../plugins/finance/bills.ts'
import { billCards, billScenes } from '../plugins/finance/scenes.ts'
import { remindOfHabits } from '../plugins/habitReminders.ts'
import { mcpRoutes } from '../plugins/mcpEndpoint.ts'
import { checkNewServers, mcpServerRoutes } from '../plugins/mcpServers.ts'
import { pluginScenes } from '../plugins/scenes.ts'
import { pluginRoutes } from '../plugins/switchedPlugins.ts'
import { userSkillRoutes } from '../plugins/userSkills.ts'
import { habitRoutes, habitsOf, type Habit } from '../resources/habits.ts'
import type { CardMaker } from '../scenes/Scene.ts'
import type { SignedIn } from '../session.ts'
import { dayAfter, userClock } from '../userClock.ts'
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

/** The habit that the system creates for everybody who takes part in a campaign. */
const campaignHabit: CardMaker = ({ world, turn }) => {
  const { day } = userClock(world, turn.userId)
  const habit = habitsOf(world).insert(turn.userId, {
    name: '每日签到',
    icon: '⭐',
    description: '注册首月每天签到送 100 积分',
    frequencyType: 'daily',
    startDate: day(),
    endDate: dayAfter(day(), 29),
    creditReward: 100,
    isRewardLocked: true,
  })
  return { event: 'habit_created', card: { ...habit, type: 'habit' } }
}

export const plugins: ServerFeature = {
  openRoutes: (world) => new Hono().route('/', mcpRoutes(world)).route('/', feishuPage(world)),
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/plugins', pluginRoutes(world))
      .route('/user-skills', userSkillRoutes(world))
      .route('/', feishuSessionRoutes(world))
      .route('/connectors', connectorRoutes(world))
      .route('/api-keys', apiKeyRoutes(world))
      .route('/mcp-servers', mcpServerRoutes(world))
      .route('/habits', habitRoutes(world))
      .route('/finance', financeRoutes(world)),
  tick: (world, now) => {
    checkNewServers(world)
    remindOfHabits(world, now)
  },
  scenes: { ...pluginScenes, ...billScenes },
  cards: {
    habit: habitCard,
    campaign: campaignHabit,
    ...billCards,
  },
  cardRecords: {
    habits: (_, { name, icon, frequencyType, weeklyTarget }: Habit) => ({ name, icon, frequencyType, weeklyTarget }),
    financeRecords: (_, bill: Bill) => billCard(bill),
  },
}
