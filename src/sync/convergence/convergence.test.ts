/*
 * Plays random and fixed scenarios on simulated tabs against a test server, and fails when `play`
 * returns descriptions of faults. `openTabs` builds the server and the tabs once, and returns a
 * function that plays one scenario per call. The scenarios of the random test thus share their
 * devices, but each call signs in with a new phone number. A failing random scenario is cut down
 * by `shorten`, which plays smaller and smaller versions of it.
 */
import { writeSync } from 'node:fs'
import { createTestServer } from '../../../server/testServer'
import { play } from './play'
import { writeScenario, type Step } from './scenario'
import { installSimulatedBrowser, SimulatedDevice, SimulatedTab } from './SimulatedTab'

/** `SEEDS=5000` plays more scenarios, `SEEDS=1 FROM=17` only number 17. */
const { FROM = '0', SEEDS = '200' } = process.env
const seeds = Array.from({ length: Number(SEEDS) }, (_, at) => Number(FROM) + at)
const LENGTH = 20
const HOURS_WRONG = -5

/** Opens four tabs: two on the same device, and one on each of two other devices. */
async function openTabs() {
  installSimulatedBrowser()
  const server = createTestServer()
  const first = new SimulatedDevice(server)
  const second = new SimulatedDevice(server, HOURS_WRONG * 3_600_000)
  // Tabs 0 and 1 share `first`, tab 2 has the device with the wrong clock, and tab 3 has the last
  // device. `Step.tab` refers to these positions.
  const devices = [first, first, second, new SimulatedDevice(server)]
  const tabs: SimulatedTab[] = []
  for (const device of devices) tabs.push(await SimulatedTab.open(device))
  let phone = 13_900_000_000
  return (steps: readonly Step[]) => play(steps, tabs, server, String((phone += 1)))
}

test('three devices, one with two tabs, end with the server’s records, and no confirmed change is lost', async () => {
  const tryOut = await openTabs()
  for (const [at, seed] of seeds.entries()) {
    if (process.env.SEEDS && at % 100 === 0) writeSync(2, `${at} of ${seeds.length} histories\n`)
    // 4 must match the number of tabs in `openTabs`. The 20 random steps follow 6 fixed ones, and
    // an edit may be doubled, so a scenario has 26 steps or more.
    const steps = writeScenario(seed, LENGTH, 4)
    if (!(await tryOut(steps)).length) continue
    const shortest = await shorten(steps, async (fewer) => (await tryOut(fewer)).length > 0)
    const faults = await tryOut(shortest)
    expect.fail(`seed ${seed}\n${shortest.map(describeStep).join('\n')}\n\n${faults.join('\n')}`)
  }
}, 0)

test('two tabs send a change only once; if the sending tab crashes, the other one continues', async () => {
  installSimulatedBrowser()
  const server = createTestServer()
  const device = new SimulatedDevice(server)
  const tabs = [await SimulatedTab.open(device), await SimulatedTab.open(device)] as const
  const { token, user } = await server.signIn()
  device.storage.set('userId', user.id)
  // The spy still calls the real `fetch`. It counts from here, so the one expected request also
  // covers the sign-ins and the offline write.
  const requests = vi.spyOn(server, 'fetch')
  const sync = (tab: SimulatedTab) => tab.run(({ engine }) => engine.sync())
  const write = async (content: string) => {
    device.isOnline = false
    tabs[0].notifyConnection()
    await tabs[0].run(({ DiariesApi }) => DiariesApi.create({ content, date: '2024-05-01T08:00:00.000Z' }))
    device.isOnline = true
    tabs[0].notifyConnection()
  }
  for (const tab of tabs) await tab.run(async (app) => app.signIn(token))

  await write('一')
  await Promise.all(tabs.map(sync))
  expect(requests).toHaveBeenCalledTimes(1)

  await write('二')
  tabs[0].failNext('slow')
  // The passes aren't awaited yet, so that the crash can come while the slow request of tab 0 is
  // open.
  const passes = tabs.map(sync)
  await tabs[0].crash()
  await Promise.all(passes)
  // `toMatchObject` also compares the length of the array, so a diary that is stored twice fails
  // here.
  expect(server.records('diaries', user.id)).toMatchObject([{ content: '一' }, { content: '二' }])
  expect(await tabs[1].run(({ db }) => db.syncQueue.count())).toBe(0)
})

const step = (tab: number, action: Step['action'], kind: Step['kind'], more: Partial<Step> = {}): Step => ({
  tab,
  action,
  kind,
  pick: 0,
  faults: [],
  overlaps: false,
  ...more,
})

test.each<[string, Step[]]>([
  [
    'a jotting is kept when its goal is deleted',
    [
      step(1, 'connection', 'goal'),
      step(1, 'create', 'goal'),
      step(1, 'create', 'note', { overlaps: true }),
      step(1, 'delete', 'goal'),
    ],
  ],
  [
    'the last edit wins, even while the first one is being sent',
    [
      step(1, 'create', 'note', { faults: ['lost-answer', 'expired-login'] }),
      step(1, 'connection', 'note', { faults: ['lost-answer', 'lost-answer'] }),
      step(0, 'sync', 'goal', { overlaps: true }),
      step(1, 'edit', 'note'),
      step(1, 'edit', 'note'),
      step(1, 'edit', 'note', { faults: ['slow'], overlaps: true }),
    ],
  ],
  [
    'an edit after a lost response creates no second record',
    [
      step(1, 'create', 'note'),
      step(0, 'edit', 'note', { faults: ['lost-answer', 'lost'], overlaps: true }),
      step(1, 'sync', 'note', { faults: ['slow'] }),
      step(0, 'create', 'todo'),
      step(0, 'edit', 'goal', { faults: ['lost-answer'], overlaps: true }),
      step(1, 'sync', 'goal', { faults: ['lost-answer'] }),
      step(0, 'edit', 'goal'),
    ],
  ],
])('%s', async (_, steps) => {
  expect(await (await openTabs())(steps)).toEqual([])
})

/** Removes all steps that are not needed to reproduce the failure. */
async function shorten(steps: readonly Step[], fails: (steps: readonly Step[]) => Promise<boolean>) {
  let shortest = steps
  // For 26 steps the sizes are 13, 7, 4, 2 and 1. Size 1 must become 0, because its half is
  // rounded up to 1 again and the loop wouldn't end.
  for (let size = Math.ceil(steps.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2))
    for (let at = 0; at < shortest.length;) {
      const fewer = [...shortest.slice(0, at), ...shortest.slice(at + size)]
      // After a removal `at` stays the same, because the following steps have moved to this
      // position.
      if (await fails(fewer)) shortest = fewer
      else at += size
    }
  return shortest
}

const describeStep = ({ tab, action, kind, pick, faults, overlaps }: Step): string =>
  `  tab ${tab}: ${action} ${kind} #${pick} ${faults.join(' ')}${overlaps ? ' …' : ''}`
