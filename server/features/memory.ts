import { Hono } from 'hono'
import { memoriesOf, memoryRoutes, remember } from '../memory/memories.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const memory: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/ai/memories', memoryRoutes(world)),
  scenes: {
    '#remember': {
      about: '长期记住后面的话；也可以说「记住：…」',
      heard: /^(?:请|帮我)?记住[：:]\s*(\S.*)$/s,
      async play(stage, rest) {
        if (!rest) return stage.say('要我记住什么？')
        remember(stage.world, stage.turn.userId, rest)
        await stage.say('记住了，以后聊天时我都会带上。')
      },
    },
    '#memories': {
      about: '说出每轮都带上的记忆；也可以问「你记得我什么」',
      heard: /你(?:都|还)?记得(?:关于)?我(?:的)?(?:些|什么|哪些)/,
      async play(stage) {
        const known = memoriesOf(stage.world).all(stage.turn.userId)
        const pinned = known.filter((each) => each.pinned)
        await stage.say(
          pinned.length
            ? `我一直带着这些：\n\n${pinned.map(({ content }) => `- ${content.replace(/\s*\n\s*/g, ' ')}`).join('\n')}`
            : known.length
              ? '你让我记住的都在「长期记忆」里，但都没有打开「每轮都带上」。'
              : '你还没有让我长期记住什么。对我说「记住：…」就好。',
        )
      },
    },
  },
}
