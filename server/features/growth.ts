import { Hono } from 'hono'
import { checkinRoutes } from '../growth/checkin.ts'
import { growthOf } from '../growth/growthOf.ts'
import { subscriptionRoutes } from '../growth/subscriptions.ts'
import { systemRoutes } from '../growth/systemRoutes.ts'
import { inviteRoutes } from '../resources/shares.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const growth: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/checkin', checkinRoutes(world))
      .route('/share', inviteRoutes(world))
      .route('/subscriptions', subscriptionRoutes(world))
      .route('/system', systemRoutes(world)),
  scenes: {
    '#growth': {
      about: '获得成长值，后面可写多少',
      async play(writer, rest) {
        const growth = Math.min(Math.max(Number.parseInt(rest, 10) || 5, 1), 100_000)
        const award = growthOf(writer.world, writer.turn.userId).grow(growth, '和小汐聊天')
        await writer.say('今天也有好好生活。')
        writer.event('growth_award', award)
      },
    },
    '#lock': {
      about: '锁上一个技能，如 #lock 训练',
      async play(writer, rest) {
        const name = growthOf(writer.world, writer.turn.userId).lock(rest.trim())
        await writer.say(name ? `「${name}」锁上了，再长 100 成长值就会打开。` : '没有这个技能。')
      },
    },
  },
}
