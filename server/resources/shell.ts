/** Small things that the app's frame asks for at its start and in passing. */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { asText, readBody } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { collection, findOwn } from './collection.ts'

export function shellRoutes(world: World) {
  const routes = new Hono<SignedIn>()

  const plugins = world.records.table<{ plugin: string; userEnabled: boolean }>('plugins')
  // Only those the user switched: the app knows which there are, and takes the others as on.
  const listPlugins = (userId: string) =>
    plugins.all(userId).map(({ plugin, userEnabled }) => ({ id: plugin, enabled: true, userEnabled }))
  routes.get('/plugins', (c) => c.json(listPlugins(c.var.userId)))
  routes.patch('/plugins/:id', async (c) => {
    const plugin = c.req.param('id')
    const userEnabled = (await readBody(c)).enabled !== false
    const known = plugins.all(c.var.userId).find((each) => each.plugin === plugin)
    if (known) plugins.update(known, { userEnabled })
    else plugins.insert(c.var.userId, { plugin, userEnabled })
    return c.json(listPlugins(c.var.userId))
  })

  const visits = ownRecord<{ counts: Record<string, number> }>(world, 'pageVisits', { counts: {} })
  routes.post('/page-visits', async (c) => {
    const { visits: sent } = await readBody<{ visits: { pageKey?: string }[] }>(c)
    const counts = { ...visits.read(c.var.userId).counts }
    for (const { pageKey } of Array.isArray(sent) ? sent : []) if (pageKey) counts[pageKey] = (counts[pageKey] ?? 0) + 1
    visits.change(c.var.userId, { counts })
    return c.body(null, 204)
  })

  const reminders = world.records.table<{ sentAt?: string }>('reminders')
  routes.get('/notifications/pending', (c) => c.json(reminders.all(c.var.userId).filter(({ sentAt }) => !sentAt)))
  routes.post('/notifications/:id/sent', (c) => {
    const reminder = findOwn(reminders, c.var.userId, c.req.param('id'), '提醒')
    return c.json(reminders.update(reminder, { sentAt: new Date().toISOString() }))
  })
  routes.delete('/notifications/:id', (c) => {
    reminders.remove(findOwn(reminders, c.var.userId, c.req.param('id'), '提醒'))
    return c.json({ message: 'ok' })
  })

  const devices = world.records.table<{ token?: string }>('pushDevices')
  const forget = (userId: string, token: string) =>
    devices
      .all(userId)
      .filter((device) => device.token === token)
      .forEach((device) => devices.remove(device))
  routes.post('/push/devices', async (c) => {
    const body = await readBody<{ token: string }>(c)
    forget(c.var.userId, asText(body.token))
    return c.json(devices.insert(c.var.userId, body), 201)
  })
  routes.delete('/push/devices', (c) => {
    forget(c.var.userId, c.req.query('token') ?? '')
    return c.json({ message: 'ok' })
  })

  const userInfo = ownRecord<Fields>(world, 'userInfo', {})
  routes.get('/graph/user-info', (c) => c.json(userInfo.read(c.var.userId)))
  routes.put('/graph/user-info', async (c) => c.json(userInfo.change(c.var.userId, await readBody(c))))

  routes.get('/system/skills', (c) => c.json({ currentGrowth: 0, starCoins: 0, skills: [] }))

  const skills = world.records.table('userSkills')
  routes.get('/user-skills/official', (c) => c.json([]))
  routes.get('/user-skills/:id/preview', (c) => {
    const { body } = findOwn(skills, c.var.userId, c.req.param('id'), '技能')
    return c.json({ content: asText(body) })
  })
  const newSkill = () => ({ slug: randomUUID(), enabled: true, version: '1', source: 'user' })
  routes.route('/user-skills', collection(skills, { defaults: newSkill }))
  return routes
}
