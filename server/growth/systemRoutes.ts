import { Hono } from 'hono'
import { listGrowthTemplates } from '../../src/growth/template/growthTemplates.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { growthOf } from './growthOf.ts'
import { rewardRoutes } from './rewards.ts'
import { growthTasksOf } from './tasks.ts'

const LOGIN_GROWTH = 5
/** The growth for the first use of a feature each day. */
const USE_GROWTH = 3
const USES = new Map(
  Object.entries({
    daily_diary: '翻看日记',
    daily_goal: '查看目标',
    daily_todo: '查看待办',
    daily_habit: '查看习惯',
    daily_workout: '打开训练',
    daily_focus: '打开专注',
    daily_mindfulness: '打开放松',
    daily_drive: '打开网盘',
    daily_digest: '阅读日报',
  }),
)

export const systemRoutes = (world: World) =>
  new Hono<SignedIn>()
    .get('/profile', (c) => c.json(growthOf(world, c.var.userId).profile()))
    .get('/templates', (c) => c.json(listGrowthTemplates()))
    .put('/template', async (c) => {
      const { templateId } = await readBody(c)
      return c.json(growthOf(world, c.var.userId).switchTemplate(asText(templateId)))
    })
    .post('/daily-login', (c) => c.json(growthOf(world, c.var.userId).growDaily(LOGIN_GROWTH, 'login', '今日登录')))
    .post('/daily-use', async (c) => {
      const name = asText((await readBody(c)).featureKey)
      const label = USES.get(name)
      if (!label) throw badRequest('没有这个功能')
      return c.json(growthOf(world, c.var.userId).growDaily(USE_GROWTH, name, label))
    })
    .post('/levelup-gift/claim', (c) => c.json(growthOf(world, c.var.userId).claimGift()))

    .get('/tasks', (c) => c.json(growthTasksOf(world, c.var.userId).list(c.req.query('category'))))
    .get('/tasks/pending-count', (c) => {
      const tasks = growthTasksOf(world, c.var.userId).list()
      return c.json(tasks.filter(({ status }) => status === 'published' || status === 'completed').length)
    })
    .post('/tasks/recommend', (c) => c.json(growthTasksOf(world, c.var.userId).recommend()))
    .post('/tasks/:id/accept', (c) => {
      growthTasksOf(world, c.var.userId).accept(c.req.param('id'))
      return c.json({ message: 'ok' })
    })
    .post('/tasks/:id/reject', (c) => {
      growthTasksOf(world, c.var.userId).reject(c.req.param('id'))
      return c.json({ message: 'ok' })
    })
    .post('/tasks/:id/claim', async (c) => {
      const optionId = asText((await readBody(c)).optionId)
      return c.json({ reward: growthTasksOf(world, c.var.userId).claim(c.req.param('id'), optionId) })
    })

    .get('/skills', (c) => c.json(growthOf(world, c.var.userId).skills()))
    // Skills are unlocked by growth, not by this request, which only returns the current state.
    .post('/skills/:id/unlock', (c) => {
      const { skills, starCoins } = growthOf(world, c.var.userId).skills()
      const skill = skills.find(({ id }) => id === c.req.param('id'))
      if (!skill) throw badRequest('没有这个技能')
      if (!skill.unlocked) throw badRequest(`成长值还差 ${skill.remainingGrowth}`)
      return c.json({ skill, starCoins })
    })
    .route('/rewards', rewardRoutes(world))
