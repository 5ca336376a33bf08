/** Everything under "/users/me": the account's settings, its look, its own themes and shortcuts. */
import { Hono, type Context } from 'hono'
import { accountsOf, isPassword, publicAccount } from '../accounts/accounts.ts'
import { closeAccount } from '../accounts/deleteAccount.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { describeMedia, remainingMedia } from '../media.ts'
import { endOtherSessions, endSession, type SignedIn } from '../session.ts'
import { changeAppearance, readAppearance } from '../settings/appearance.ts'
import { assistantSettingsOf, type AssistantSettings } from '../settings/assistantSettings.ts'
import { navLayoutOf, type NavLayout } from '../settings/navLayout.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { Fields, Stored } from '../storage/RecordStore.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { collection } from './collection.ts'
import { pictureIdsIn, themesOf } from './customThemes.ts'
import { writtenDays } from './notes.ts'

export function userRoutes(world: World) {
  const accounts = accountsOf(world)
  const assistantSettings = assistantSettingsOf(world)
  const navLayout = navLayoutOf(world)
  const onboarding = oneRecordPerUser(world, 'onboarding', { completed: false })
  const me = (id: string) => accounts.find(id)!
  /**
   * Reads the latest settings at the moment of the change. A route that reads them before it waits for the request body
   * would overwrite changes that arrive meanwhile.
   */
  const changeSettings = (id: string, changes: Fields) =>
    accounts.update(me(id), { settings: { ...me(id).settings, ...changes } })
  const routes = new Hono<SignedIn>()

  routes.get('/', (c) => c.json(publicAccount(me(c.var.userId))))
  routes.get('/stats', (c) => {
    const days = new Set(writtenDays(world, c.var.userId))
    return c.json({ streakDays: countStreak(days, userClock(world, c.var.userId).day()) })
  })
  routes.patch('/settings', async (c) => {
    const changes = await readBody(c)
    return c.json(publicAccount(changeSettings(c.var.userId, changes)))
  })
  routes.patch('/toolbar-order', async (c) => {
    const { ids } = await readBody(c)
    return c.json(publicAccount(changeSettings(c.var.userId, { toolbarOrder: ids })))
  })

  routes.get('/assistant-settings', (c) => c.json(assistantSettings.read(c.var.userId)))
  routes.patch('/assistant-settings', async (c) =>
    c.json(assistantSettings.change(c.var.userId, await readBody<AssistantSettings>(c))),
  )
  routes.patch('/assistant-settings/timezone', async (c) =>
    c.json(assistantSettings.change(c.var.userId, { timeZone: asText((await readBody(c)).timeZone) })),
  )

  routes.get('/appearance', (c) => c.json(readAppearance(world, c.var.userId)))
  routes.patch('/appearance', async (c) => c.json(changeAppearance(world, c.var.userId, await readBody(c))))

  routes.get('/nav-layout', (c) => c.json(navLayout.read(c.var.userId).layout ?? {}))
  routes.patch('/nav-layout', async (c) => {
    const { layout } = await readBody<{ layout: NavLayout }>(c)
    return c.json(navLayout.change(c.var.userId, { layout }).layout ?? {})
  })

  routes.get('/onboarding-status', (c) => c.json(onboarding.read(c.var.userId)))
  routes.post('/onboarding-complete', (c) => c.json(onboarding.change(c.var.userId, { completed: true })))

  routes.route(
    '/themes',
    collection(themesOf(world), {
      defaults: (_, { requestKey }) => ({ clientId: requestKey }),
      describe: (theme, c) => describeTheme(world, theme, c),
    }),
  )
  routes.post('/custom-functions/reorder', async (c) => {
    const { ids = [] } = await readBody<{ ids: string[] }>(c)
    const table = world.records.table<{ order?: number }>('customFunctions')
    const places = table.all(c.var.userId).map(({ id }) => [id, { order: ids.indexOf(id) }] as const)
    table.updateMany(c.var.userId, new Map(places))
    return c.json({ message: 'ok' })
  })
  routes.route(
    '/custom-functions',
    collection(world.records.table<{ order?: number }>('customFunctions'), {
      list: (records) => records.sort((a, b) => (a.order ?? Infinity) - (b.order ?? Infinity) || 0),
    }),
  )

  routes.post('/delete-request', async (c) => {
    const account = me(c.var.userId)
    const { confirm, accountName, password } = await readBody(c)
    const names = [account.username, account.phone]
    if (confirm !== true || !accountName || !names.includes(asText(accountName))) throw badRequest('账号名不正确')
    if (!account.password) throw badRequest('还没有设置登录密码')
    if (!(await isPassword(world, account, password))) throw new ApiError(403, '密码不正确', 'WRONG_PASSWORD')
    // If a device got no response, it loads the account and sees there that the deletion was requested.
    accounts.update(account, { settings: { ...account.settings, deletionRequestedAt: new Date().toISOString() } })
    closeAccount(world, accounts.find(account.id)!)
    endOtherSessions(world, account.id, c.var.sessionId)
    // This session still works for a few seconds, because its device has to sign out.
    endSession(world, account.id, c.var.sessionId)
    return c.json({ message: '注销申请已提交' })
  })
  return routes
}

/** Themes refer to their pictures by file id, but the app needs URLs. */
function describeTheme(world: World, { userId, ...theme }: Fields & Stored, c: Context) {
  // The URLs contain no host, because the app only accepts pictures from its own server or over https.
  const assets = remainingMedia(world, userId, pictureIdsIn(theme)).map((media) => {
    const { pathname, search } = new URL(describeMedia(world, c, media).url)
    return { fileId: media.id, url: pathname + search }
  })
  return { description: '', ...theme, assets }
}

/** The number of days in a row up to today. If today isn't in `days` yet, the row may also end yesterday. */
function countStreak(days: Set<string>, today: string): number {
  let day = days.has(today) ? today : dayAfter(today, -1)
  let count = 0
  for (; days.has(day); count++) day = dayAfter(day, -1)
  return count
}
