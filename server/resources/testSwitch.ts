/**
 * Routes for tests, for example to simulate failing requests or to read the codes for signing in. Only two kinds of
 * servers have them: those started with `TEST_SWITCH=1`, and the server in memory that unit tests use.
 */
import { Hono } from 'hono'
import { accountsOf } from '../accounts/accounts.ts'
import { findOrCreateByPhone, signInAnswer } from '../accounts/auth.ts'
import { peekSmsCode } from '../accounts/smsCodes.ts'
import { cloudPcOf, updateSoftware } from '../cloudtasks/cloudPc.ts'
import { scheduledTasksOf } from '../cloudtasks/scheduled/tasks.ts'
import { badRequest, notFound } from '../http/errors.ts'
import type { Fault } from '../http/faults.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { nextTranscripts } from '../services/fakeRecognition.ts'
import { requireUser } from '../session.ts'
import { makeDue } from '../steward/runDailyRoutines.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

interface SeededRecords {
  phone: string
  table: string
  records: Partial<Stored>[]
}

export function testSwitchRoutes(world: World) {
  return (
    new Hono()
      .get('/faults', (c) => c.json(world.faults.list()))
      .post('/faults', async (c) => {
        const fault = await readBody<Fault>(c)
        if (!fault.path?.startsWith('/')) throw badRequest('path 应以 / 开头')
        world.faults.add({ ...fault, path: fault.path })
        return c.json(world.faults.list(), 201)
      })
      .delete('/faults', (c) => {
        world.faults.clear()
        return c.json([])
      })
      .post('/pace', async (c) => {
        world.pace = Number((await readBody(c)).pace) || 0
        return c.json({ pace: world.pace })
      })
      // Switches the cloud PC on or off as if that had happened some time ago, so that tests don't have to wait for it.
      // With `updateError`, an update begins instead, which fails with this message.
      .post('/cloud-pc', async (c) => {
        const { phone, isOn, updateError } = await readBody(c)
        const { id } = findOrCreateByPhone(world, asText(phone))
        if (updateError) updateSoftware(world, id, asText(updateError))
        else {
          cloudPcOf(world, id, Date.now() - 120_000).stop()
          if (isOn === true) cloudPcOf(world, id, Date.now() - 60_000).start()
        }
        return c.json({ status: cloudPcOf(world, id).status })
      })
      .post('/schedule', async (c) => {
        const task = scheduledTasksOf(world).findOfAnyUser(asText((await readBody(c)).taskId))
        if (!task) throw notFound('定时任务')
        scheduledTasksOf(world).update(task, { nextRunAt: new Date().toISOString() })
        return c.json({ message: 'ok' })
      })
      .post('/due', async (c) => {
        const { phone, name } = await readBody(c)
        if (!makeDue(world, findOrCreateByPhone(world, asText(phone)).id, asText(name)))
          throw notFound(`「${asText(name)}」`)
        return c.json({ message: 'ok' })
      })
      // Adds records, for example those of many years. An existing record gets the new fields, including its creation
      // date.
      .post('/records', async (c) => {
        const { phone, table, records = [] } = await readBody<SeededRecords>(c)
        const { id } = findOrCreateByPhone(world, asText(phone))
        const rows = world.records.table<object>(asText(table))
        for (const record of records) rows.insert(id, { ...rows.find(id, record.id ?? ''), ...record })
        return c.json({ count: records.length }, 201)
      })
      .get('/sms-code', (c) => {
        const code = peekSmsCode(world, c.req.query('phone') ?? '')
        if (!code) throw notFound('验证码')
        return c.json({ code })
      })
      // There is no other way to make a user an administrator.
      .post('/admin', async (c) => {
        const account = accountsOf(world).byPhone(asText((await readBody(c)).phone))
        if (!account) throw notFound('账号')
        accountsOf(world).update(account, { role: 'super_admin', status: 'active' })
        return c.json({ message: 'ok' })
      })
      .post('/hear', requireUser(world), async (c) => {
        const text = asText((await readBody(c)).text)
        if (!text) throw badRequest('缺少 text')
        nextTranscripts.set(c.var.userId, [...(nextTranscripts.get(c.var.userId) ?? []), text])
        return c.json({ text }, 201)
      })
      .post('/sign-in', async (c) =>
        c.json(await signInAnswer(world, findOrCreateByPhone(world, asText((await readBody(c)).phone)))),
      )
  )
}
