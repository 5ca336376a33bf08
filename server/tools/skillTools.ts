/** Tools for skills: instructions that 小汐 follows, mostly written by the user. */
import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import { notFound } from '../http/errors.ts'
import { skillsOf } from '../plugins/skillPrompts.ts'
import { userSkillsOf } from '../plugins/userSkills.ts'
import { naming, words } from './fields.ts'
import { saveOnce } from './saveOnce.ts'
import { tool } from './Tool.ts'

export const createUserSkill = tool({
  name: 'create_user_skill',
  description: '把一个流程存成「我的技能」',
  input: z.object({ flow: words, whenToUse: words, title: naming.max(40).optional() }),
  run(context, { flow, whenToUse, title }) {
    // Splits at sentence ends, semicolons and line breaks, strips list marks and drops empty
    // steps. The lookahead spares decimals: 「1. 打开日历」 loses its number, but 「1.5 小时后」 stays whole.
    const steps = flow
      .split(/[。；;\n]+/)
      .flatMap((step) => step.replace(/^\s*(?:\d+[.、)）](?!\d)|[-*#])\s*/, '').trim() || [])
    // Without a title, the first step up to its first comma or colon names the skill: 「打开日历，看今天」
    // gives 打开日历. If the flow held only separators, there are no steps and the flow itself is
    // used.
    const name = title ?? (steps[0] ?? flow).split(/[，,：:]/)[0]!.slice(0, 16)
    const told = {
      name,
      description: flow.slice(0, 500),
      whenToUse: whenToUse.slice(0, 300),
      body: ['# 执行步骤', '', ...steps.map((step, at) => `${at + 1}. ${step}`)].join('\n').slice(0, 20_000),
    }
    // The slug and the enabled state are set only on creation. A repeated or edited request
    // updates just the told fields, so the skill keeps both.
    saveOnce(userSkillsOf(context.world), context, told, () => ({ ...told, slug: randomUUID(), enabled: true }))
    const isFollowed = context.world.model ? '' : '不过要接上模型，我才会照着做。'
    return { said: `存好了：「${name}」。在「我的技能」里可以查看和修改。${isFollowed}`, device: { name } }
  },
})

export const tellSkill = tool({
  name: 'tell_skill',
  description: '看一个技能的步骤',
  input: z.object({ name: z.string() }),
  run({ world, userId }, { name }) {
    // The name must match exactly; if several skills share it, the first one is told.
    const skill = skillsOf(world, userId).find((each) => each.name === name)
    if (!skill) throw notFound('技能')
    return { said: skill.body }
  },
})
