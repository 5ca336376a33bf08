import { Hono } from 'hono'
import { decisionRoutes } from '../resources/decisions.ts'
import type { SignedIn } from '../session.ts'
import { allBlocks, showBlock, walkOrRest } from './builtAnswers/blocks.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const builtAnswers: ServerFeature = {
  routes: (world) => new Hono<SignedIn>().route('/tracking/decisions', decisionRoutes(world)),
  scenes: {
    '#ui': {
      about: '生成的界面：一道选择题；#ui all 是全部组件',
      async play(stage, rest) {
        await stage.say(rest === 'all' ? '都在这里：' : '你来选：')
        for (const block of rest === 'all' ? allBlocks(stage) : [walkOrRest()]) await showBlock(stage, block)
      },
    },
  },
}
