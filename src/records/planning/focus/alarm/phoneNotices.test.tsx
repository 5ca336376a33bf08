/*
 * Checks which phone notifications appear, and in which order, when the user leaves the app or
 * returns to it. Fake plugins write each call as a short text into `calls`, and the fake activity
 * store lets a test switch between foreground and background. The real `CountdownStore` and
 * `phoneNotices` run in between. Both keep their state from test to test, so `beforeEach` brings
 * them back to a known start.
 */
import { Capacitor } from '@capacitor/core'
import { beforeEach, expect, test, vi } from 'vitest'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { CountdownStore } from '../CountdownStore'
import { armPhoneAlarm, hasPhoneRung, startPhoneNotices } from './phoneNotices'

const calls: string[] = []
/**
 * Builds a fake plugin method that logs its name and the detail picked by `tell`, such as `plan
 * 9001`. Without a detail, `trim` leaves just the name.
 */
const said =
  (name: string, tell: (options: never) => unknown = () => '') =>
  async (options?: unknown) =>
    void calls.push([name, tell(options as never)].join(' ').trim())

/**
 * Replaced by the real listener once `startPhoneNotices` registers it; a test calls it to act as
 * the phone that has rung.
 */
let deliver = (_notification: { extra: object }): void => undefined
let display = 'granted'
Object.assign(nativePlugins, {
  countdownNotification: { show: said('show', ({ body }: { body: string }) => body.slice(0, 4)), hide: said('hide') },
  localNotifications: {
    checkPermissions: async () => ({ display }),
    requestPermissions: async () => ({ display }),
    checkExactNotificationSetting: async () => ({ exact_alarm: 'granted' }),
    createChannel: async () => undefined,
    deleteChannel: async () => undefined,
    schedule: said('plan', ({ notifications: [first] }: { notifications: [{ id: number }] }) => first.id),
    cancel: said('withdraw', ({ notifications }: { notifications: { id: number }[] }) =>
      notifications.map(({ id }) => id).join(),
    ),
    addListener: async (_event: string, listener: typeof deliver) => void (deliver = listener),
  },
})

vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
let foreground = true
let activityChanged = () => undefined as void
vi.spyOn(AppActivityStore, 'getSnapshot').mockImplementation(() => ({ foreground, online: true }))
vi.spyOn(AppActivityStore, 'subscribe').mockImplementation((listener) => {
  activityChanged = listener
  return () => undefined
})
// Must come after the fakes above: it returns at once outside a native app, and it hands its
// listener to the faked `subscribe`.
startPhoneNotices()

/**
 * The notification steps run in a promise queue that isn't exported, so the tests wait a few
 * milliseconds for it to empty.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 5))
/**
 * Returns only the calls caused by this move, as a copy, because `calls` is emptied again later.
 */
async function go(where: 'away' | 'back'): Promise<string[]> {
  calls.length = 0
  foreground = where === 'back'
  activityChanged()
  await settle()
  return [...calls]
}

const countdown = () => CountdownStore.getState()
beforeEach(async () => {
  display = 'granted'
  // Returning first removes what the last test left in the background, so the new countdown starts
  // without notifications.
  await go('back')
  countdown().setSession({ todoId: 'walk', todoTitle: '散步', focusMode: 'pomodoro' })
  countdown().start()
  await settle()
})

test('the phone shows and schedules notifications only while the app is in the background, and not for every second', async () => {
  expect(await go('away')).toEqual(['show 散步 ·', 'plan 9001'])
  calls.length = 0
  // `remaining` isn't part of the keys that `sync` compares, so these two changes queue nothing.
  CountdownStore.setState({ remaining: 1400 })
  CountdownStore.setState({ remaining: 1399 })
  await settle()
  expect(calls).toEqual([])
  expect(await go('back')).toEqual(['hide', 'withdraw 9002', 'withdraw 9001,9003'])
})

test('returning to the app at once cancels a notification that was still being scheduled', async () => {
  // Leaves without waiting, so the steps for leaving are still in the queue when `go('back')` adds
  // its own.
  foreground = false
  activityChanged()
  const last = await go('back')
  expect(last.slice(-1)).toEqual(['withdraw 9001,9003'])
  expect(last.indexOf('plan 9001')).toBeLessThan(last.length - 1)
})

// A rest uses its own id, 9003. A pause leaves nothing to show or schedule. A refusal stops only
// the scheduled notification, because `showOngoing` tries the plugin without checking the
// permission.
test.each([
  ['a rest', () => CountdownStore.setState({ phase: 'resting' }), ['show 散步 ·', 'plan 9003']],
  ['a pause', () => countdown().pause(), []],
  ['a refusal', () => void (display = 'denied'), ['show 散步 ·']],
])('in the background during %s', async (_name, change, expected) => {
  change()
  expect(await go('away')).toEqual(expected)
})

test('the app does not ring for an end for which the phone has rung, but rings for the next one', async () => {
  const { targetEndTime } = countdown()
  deliver({ extra: { type: 'countdown-end', endTime: targetEndTime } })
  // The app is in the foreground here, so only the stored end time counts. An end 300,000 ms later
  // is another one, for which the app must still ring.
  expect([hasPhoneRung(targetEndTime), hasPhoneRung(targetEndTime + 300_000)]).toEqual([true, false])
  armPhoneAlarm()
  expect(hasPhoneRung(targetEndTime)).toBe(false)
})
