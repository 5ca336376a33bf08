import { Hono } from 'hono'
import { accountsOf } from '../accounts.ts'
import { asText, notFound, readBody } from '../answers.ts'
import { adminOperationRoutes, createAdminOperation } from '../resources/adminOperations.ts'
import { proposalRoutes } from '../resources/proposals.ts'
import type { SignedIn } from '../session.ts'
import { APPROVAL_KINDS, askApproval } from './builtAnswers/approvals.ts'
import { allBlocks, showApproval, showBlock, walkOrRest } from './builtAnswers/blocks.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const builtAnswers: ServerFeature = {
  // Nobody becomes an administrator but by the test switch.
  openRoutes: (world) =>
    new Hono().post('/_test/admin', async (c) => {
      const account = world.testSwitch && accountsOf(world).byPhone(asText((await readBody(c)).phone))
      if (!account) throw notFound('账号')
      accountsOf(world).update(account, { role: 'super_admin', status: 'active' })
      return c.json({ message: 'ok' })
    }),
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/agent-tools/proposals', proposalRoutes(world))
      .route('/admin/assistant/inline', adminOperationRoutes(world)),
  scenes: {
    '#ui': {
      about: '生成的界面：一道选择题；#ui all 是全部组件',
      async play(stage, rest) {
        await stage.say(rest === 'all' ? '都在这里：' : '你来选：')
        for (const block of rest === 'all' ? allBlocks(stage) : [walkOrRest()]) await showBlock(stage, block)
        if (rest === 'all') await showApproval(stage, await askApproval(stage, 'schedule'))
      },
    },
    '#approve': {
      about: `请你确认一件事，后面可跟 ${APPROVAL_KINDS.join('、')}`,
      async play(stage, rest) {
        await stage.say('要你点头才行：')
        await showApproval(stage, await askApproval(stage, rest))
      },
    },
    '#admin': {
      about: '给管理员的操作；其他人看不到卡片',
      async play(stage) {
        await stage.say('已经准备好，等你验证身份：')
        const id = createAdminOperation(stage.world, stage.turn.userId)
        await showApproval(stage, `admin_action_${id}`)
      },
    },
  },
}
