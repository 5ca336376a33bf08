/** What users promise themselves. */
import type { World } from '../World.ts'
import { collection } from './collection.ts'

interface RewardItemFields {
  title: string
  icon: string
  cost: number
  repeatable: boolean
  redeemedCount: number
  status: string
  lastRedeemedAt?: string
}

export const rewardItemsOf = (world: World) => world.records.table<RewardItemFields>('rewardItems')

export const rewardItemRoutes = (world: World) =>
  collection(rewardItemsOf(world), {
    defaults: () => ({ icon: '🎁', cost: 0, repeatable: false, redeemedCount: 0, status: 'active' }),
  })
