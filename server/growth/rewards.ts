/** Rewards that users define for themselves, and buy with the coins of their growth system. */
import { Hono, type Context } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { describeMedia, findMedia, remainingMedia } from '../media.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { growthOf } from './growthOf.ts'

interface RewardFields {
  title: string
  icon: string
  description: string
  imageFileId: string
  cost: number
  repeatable: boolean
  redeemedCount: number
  status: 'active' | 'redeemed'
  lastRedeemedAt?: string
}

export const rewardItemsOf = (world: World) => world.records.table<RewardFields>('rewardItems')

export function rewardRoutes(world: World) {
  const rewards = rewardItemsOf(world)
  const redemptions = world.records.table<{ icon: string; title: string; cost: number }>('rewardRedemptions')
  const find = (c: Context<SignedIn>) => findOwn(rewards, c.var.userId, c.req.param('id')!, '奖励')
  const describe = (c: Context, reward: RewardFields & Stored) => {
    const [image] = remainingMedia(world, reward.userId, reward.imageFileId ? [reward.imageFileId] : [])
    return { ...reward, ...(image && { imageUrl: describeMedia(world, c, image).url }) }
  }
  async function read(c: Context<SignedIn>, known?: RewardFields) {
    const { title, icon, description, imageFileId, cost, repeatable } = await readBody<RewardFields>(c)
    const name = asText(title).trim()
    if (!name || name.length > 30) throw badRequest('奖励名称应为 1 到 30 个字')
    if (!Number.isSafeInteger(cost) || cost! < 1) throw badRequest('价格应为正整数')
    // The picture that the reward already has may have been deleted from the album or made private.
    if (imageFileId && imageFileId !== known?.imageFileId) findMedia(world, c.var.userId, [imageFileId])
    return {
      title: name,
      icon: asText(icon) || '🎁',
      description: asText(description).trim().slice(0, 100),
      imageFileId: asText(imageFileId),
      cost: cost!,
      repeatable: repeatable === true,
    }
  }

  return new Hono<SignedIn>()
    .get('/', (c) => c.json(rewards.all(c.var.userId).map((reward) => describe(c, reward))))
    .get('/redemptions', (c) => c.json(redemptions.all(c.var.userId).reverse()))
    .post('/', async (c) => {
      const { clientId } = await readBody(c)
      const fields = { ...(await read(c)), clientId, redeemedCount: 0, status: 'active' as const }
      return c.json(describe(c, insertOnce(rewards, c.var.userId, fields).record), 201)
    })
    .put('/:id', async (c) => {
      const fields = await read(c, find(c))
      const reopened = fields.repeatable && { status: 'active' as const }
      return c.json(describe(c, rewards.update(find(c), { ...fields, ...reopened })))
    })
    .delete('/:id', (c) => {
      rewards.remove(find(c))
      return c.json({ message: 'ok' })
    })
    .post('/:id/redeem', (c) => {
      const reward = find(c)
      const { icon, title, cost, repeatable, redeemedCount } = reward
      if (reward.status !== 'active') throw badRequest('这个奖励已经兑换过了')
      growthOf(world, c.var.userId).spendCoins(cost)
      redemptions.insert(c.var.userId, { icon, title, cost })
      const changes = { redeemedCount: redeemedCount + 1, lastRedeemedAt: new Date().toISOString() }
      return c.json(describe(c, rewards.update(reward, { ...changes, status: repeatable ? 'active' : 'redeemed' })))
    })
}
