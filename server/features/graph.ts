import { Hono } from 'hono'
import { writeInsight } from '../graph/insights.ts'
import { milestoneRoutes } from '../graph/milestones.ts'
import { createSampleStars } from '../graph/sampleStars.ts'
import { starRoutes } from '../graph/starRoutes.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

const MAX_STARS = 2000

export const graph: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>().route('/graph', starRoutes(world)).route('/milestones', milestoneRoutes(world)),
  scenes: {
    '#insight': {
      about: '写一篇这周的星图洞察',
      play: (writer) => writer.say(`写好了：${writeInsight(writer.world, writer.turn.userId)}`),
    },
    '#stars': {
      about: '让星图里有很多星星，后面可写颗数；#stars 0 全部收走',
      async play(writer, rest) {
        const count = Math.min(Number.parseInt(rest || '300', 10) || 0, MAX_STARS)
        createSampleStars(writer.world, writer.turn.userId, count)
        await writer.say(count ? `星图里多了 ${count} 颗岚汐。` : '它们都收走了。')
      },
    },
  },
}
