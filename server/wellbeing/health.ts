/**
 * Bands that measure steps and sleep. Only a demo band can be connected here. Its data is made up, as its name and
 * description say.
 */
import { Hono } from 'hono'
import { html } from 'hono/html'
import { sign, verify } from 'hono/jwt'
import { consentPage } from '../accounts/consentPage.ts'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { daysUntil, heartRatesOf, restingRateOf, sleepOf, stepsOf, trackOf, workoutOf } from './healthData.ts'

const PROVIDERS = [
  { id: 'band', name: '演示手环', description: '数据是编的，只用来试试', available: true },
  { id: 'watch', name: '运动手表', description: '暂时还不能绑定', available: false },
]
const MAX_DAYS = 30
const TICKET_SECONDS = 600

interface Binding {
  provider: string
  /** How many days were synced. 0 before the first sync. */
  days: number
  lastSyncAt: string | null
}
export const healthBindingsOf = (world: World) => world.records.table<Binding>('healthBindings')

const findProvider = (id: string) => {
  const provider = PROVIDERS.find((each) => each.id === id)
  if (!provider) throw notFound('数据源')
  return provider
}

const mean = (values: number[]): number =>
  values.length ? Math.round(values.reduce((sum, value) => sum + value, 0) / values.length) : 0

export function healthRoutes(world: World) {
  const bindings = healthBindingsOf(world)
  const bindingOf = (userId: string) => bindings.all(userId)[0]
  const known = (userId: string, days: number) => daysUntil(Date.now(), Math.min(days, bindingOf(userId)?.days ?? 0))
  const workouts = (days: string[]) => days.flatMap((day) => workoutOf(day) ?? [])

  return new Hono<SignedIn>()
    .get('/providers', (c) => {
      const binding = bindingOf(c.var.userId)
      const describe = (provider: (typeof PROVIDERS)[number]) => {
        const isBound = binding?.provider === provider.id
        return { ...provider, bound: isBound, lastSyncAt: isBound ? binding.lastSyncAt : null }
      }
      return c.json({ providers: PROVIDERS.map(describe) })
    })
    .post('/sync', async (c) => {
      const binding = bindingOf(c.var.userId)
      if (!binding) throw badRequest('还没有绑定手环')
      const days = Math.min(MAX_DAYS, Math.max(1, Number((await readBody(c)).days) || 7))
      // The first sync loads everything that the band has stored.
      bindings.update(binding, { days: MAX_DAYS, lastSyncAt: new Date().toISOString() })
      const synced = daysUntil(Date.now(), binding.lastSyncAt ? days : MAX_DAYS)
      return c.json({
        dailySummaries: synced.length,
        samples: synced.flatMap((day) => heartRatesOf(day, Date.now())).length,
        workouts: workouts(synced).length,
      })
    })
    .get('/overview', (c) => {
      const days = known(c.var.userId, readNumber(c, 'days', 7, MAX_DAYS))
      const steps = days.map(stepsOf)
      const sleepSessions = days.map(sleepOf)
      const outings = workouts(days)
      return c.json({
        bound: !!bindingOf(c.var.userId),
        days: days.map((date) => ({ date, steps: stepsOf(date) })),
        stats: {
          avgSteps: mean(steps),
          totalSteps: steps.reduce((sum, each) => sum + each, 0),
          avgSleepMinutes: mean(sleepSessions.map(({ minutes }) => minutes)),
          avgRestingHeartRate: mean(days.map(restingRateOf)),
          workoutCount: outings.length,
          workoutDistanceMeters: outings.reduce((sum, { distanceMeters }) => sum + distanceMeters, 0),
        },
        sleepSessions,
        heartRateSamples: days.flatMap((day) => heartRatesOf(day, Date.now())),
      })
    })
    .get('/workouts', (c) => {
      const all = workouts(known(c.var.userId, MAX_DAYS)).reverse()
      return c.json({ items: all.slice(0, readNumber(c, 'limit', 20)) })
    })
    .get('/workouts/:id/track', (c) => {
      const workout = workouts(known(c.var.userId, MAX_DAYS)).find(({ id }) => id === c.req.param('id'))
      if (!workout) throw notFound('运动记录')
      return c.json({ points: workout.hasTrack ? trackOf(workout.id) : [] })
    })
    .post('/:provider/authorize-url', async (c) => {
      const { id, available, description } = findProvider(c.req.param('provider'))
      if (!available) throw badRequest(description)
      // The user returns to the app's origin, because the app may run on another port than its server.
      const own = new URL(c.req.url).origin
      const fields = { use: 'health', userId: c.var.userId, provider: id, app: c.req.header('Origin') ?? own }
      const exp = Math.floor(Date.now() / 1000) + TICKET_SECONDS
      const ticket = await sign({ ...fields, exp }, world.signingKey, 'HS256')
      return c.json({ url: `${own}/api/health/agree?ticket=${ticket}` })
    })
    .post('/:provider/unbind', (c) => {
      const { id } = findProvider(c.req.param('provider'))
      bindings
        .all(c.var.userId)
        .filter(({ provider }) => provider === id)
        .forEach((binding) => bindings.remove(binding))
      return c.json({ message: 'ok' })
    })
}

/**
 * The page on which the user allows the app to read the data of a band. For a real band, the manufacturer would have
 * this page.
 */
export function healthAgreementRoutes(world: World) {
  const readTicket = async (ticket: string | undefined) => {
    const fields = await verify(asText(ticket), world.signingKey, 'HS256').catch(() => undefined)
    if (fields?.use !== 'health') throw new ApiError(400, '授权已失效，请重试', 'TICKET_INVALID')
    return { userId: asText(fields.userId), provider: asText(fields.provider), app: asText(fields.app) }
  }
  return new Hono()
    .get('/health/agree', async (c) => {
      const { provider } = await readTicket(c.req.query('ticket'))
      return c.html(
        consentPage(
          '手环',
          `允许岚汐记读取「${findProvider(provider).name}」的数据？`,
          html`<p>它的步数、睡眠、心率和运动轨迹都是编的。</p>
            <form method="post"><button>允许</button></form>`,
        ),
      )
    })
    .post('/health/agree', async (c) => {
      const { userId, provider, app } = await readTicket(c.req.query('ticket'))
      const bindings = healthBindingsOf(world)
      if (!bindings.all(userId).length) bindings.insert(userId, { provider, days: 0, lastSyncAt: null })
      return c.redirect(`${app}/health?bound=1`, 303)
    })
}
