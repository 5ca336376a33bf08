import { Capacitor } from '@capacitor/core'
import type { PushClickPayload } from '@/core/platform/nativePlugins'
import type { PendingReminder } from '../NotificationsApi'

const HOUR = 3_600_000
const opened: string[] = []
const calls: string[] = []
const planned = [
  { id: 1, extra: { notificationId: 'old' } },
  { id: 2, extra: { focus: true } },
]
const cancelled: number[] = []
const scheduled = vi.fn(async () => ({ notifications: [] }))
let reminders: PendingReminder[] | undefined
let waitingClick: PushClickPayload | undefined
let click: (event: PushClickPayload & { data?: PushClickPayload }) => void
let mayNotify = 'granted'
let isServerUp = true

/** Simulates a restart of the app, which resets the state of all modules. */
async function startApp() {
  vi.resetModules()
  const { setInAppNavigator: setNavigator } = await import('@/core/navigation/inAppPath')
  setNavigator((path) => opened.push(path))
  const { appLogger: logger } = await import('@/core/log/appLogger')
  logger.enableConsoleLog = false
  const { clearAtSessionEnd } = await import('@/core/session/sessionEnd')
  const signOut = () => clearAtSessionEnd('drafts')
  return { ...(await import('./pushNotifications')), ...(await import('./goalReminders')), signOut }
}

beforeAll(() => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android')
  const nativePlugins = {
    localNotifications: {
      checkPermissions: async () => ({ display: mayNotify }),
      getPending: async () => ({ notifications: planned }),
      cancel: async (list: { notifications: { id: number }[] }) =>
        cancelled.push(...list.notifications.map(({ id }) => id)),
      createChannel: async () => undefined,
      schedule: scheduled,
    },
    uniPush: {
      registerPush: async () => ({ success: true, deviceId: 'phone 1' }),
      getDeviceId: async () => ({}),
      getLastNotification: async () => ({ data: waitingClick }),
      addListener: async (event: string, listener: typeof click) => {
        if (event === 'notificationClick') click = listener
      },
    },
  }
  vi.doMock('@/core/platform/nativePlugins', () => ({ nativePlugins }))
})

beforeEach(() => {
  localStorage.clear()
  history.replaceState(null, '', '/notes')
  for (const list of [opened, calls, cancelled]) list.length = 0
  scheduled.mockClear()
  waitingClick = undefined
  mayNotify = 'granted'
  isServerUp = true
  vi.stubGlobal('fetch', async (input: string, init: RequestInit = {}) => {
    calls.push(`${init.method ?? 'GET'} ${input.replace(/^.*\/api/, '')}`)
    return isServerUp ? Response.json(reminders ?? {}) : Response.json({}, { status: 500 })
  })
})
afterEach(() => vi.useRealTimers())

const reminder = (id: string, inMs: number): PendingReminder => ({
  id,
  title: '跑步',
  body: '',
  scheduledAt: new Date(Date.now() + inMs).toISOString(),
  goalId: 'g1',
})

test("the server's reminders replace the scheduled ones, but not other notifications; without the server nothing changes", async () => {
  const app = await startApp()
  expect(app.goalReminderId('abc')).toBe(96354)
  isServerUp = false
  await app.syncGoalReminders()
  expect([cancelled, scheduled.mock.calls]).toEqual([[], []])

  isServerUp = true
  reminders = [reminder('abc', HOUR), reminder('past', -HOUR)]
  await Promise.all([app.syncGoalReminders(), app.syncGoalReminders()])
  expect(cancelled).toEqual([1])
  expect(scheduled.mock.calls).toMatchObject([[{ notifications: [{ id: 96354, extra: { notificationId: 'abc' } }] }]])
})

test('a tap on a notification opens its page only once, even if it is reported several times', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const tap = { notificationId: 'n1', page: '/chat?sessionId=chat#m1' }
  let app = await startApp()
  waitingClick = tap
  await app.initPushNotifications()
  click({ data: tap })
  expect(opened).toEqual(['/#m1'])
  click({ title: '外面', page: 'https://elsewhere.example/x' })
  expect(opened).toEqual(['/#m1', '/'])

  click({ ...tap, notificationId: 'n2', page: '/goals' })
  for (const [pause, count] of [
    [3000, 3],
    [6000, 4],
  ] as const) {
    vi.setSystemTime(Date.now() + pause)
    app = await startApp()
    waitingClick = { notificationId: 'n2', page: '/goals' }
    await app.consumePendingPushClick()
    expect(opened).toHaveLength(count)
  }
})

test('the device is registered at the server once, and unregistered at sign-out', async () => {
  const app = await startApp()
  mayNotify = 'denied'
  await app.initPushNotifications()
  expect(calls).toEqual([])
  mayNotify = 'granted'
  isServerUp = false
  await app.initPushNotifications({ onResume: true })
  app.signOut()
  // The server may have registered the device although its response was lost. Without the DELETE, the next user of the
  // phone would get this user's notifications.
  expect(calls).toEqual(['POST /push/devices', 'DELETE /push/devices?token=phone%201'])
  calls.length = 0
  isServerUp = true
  await app.initPushNotifications({ onResume: true })
  await app.initPushNotifications({ onResume: true })
  app.signOut()
  expect(calls).toEqual(['POST /push/devices', 'DELETE /push/devices?token=phone%201'])
})
