import { createTestServer } from '../../../server/testServer'
import { play, writeScenario, type Step } from './scenario'
import { installSimulatedBrowser, SimulatedDevice, SimulatedTab } from './SimulatedTab'

/** More with `SEEDS=5000`, one with `SEED=17`. */
const seeds = process.env.SEED
  ? [Number(process.env.SEED)]
  : Array.from({ length: Number(process.env.SEEDS ?? 200) }, (_, seed) => seed)
const LENGTH = 24

test('two devices and a second tab end with what the server has, and nothing that was promised is lost', async () => {
  installSimulatedBrowser()
  const server = createTestServer()
  const first = new SimulatedDevice(server)
  const second = new SimulatedDevice(server)
  const tabs = [await SimulatedTab.open(first), await SimulatedTab.open(first), await SimulatedTab.open(second)]
  let account = 13_900_000_000
  const tryOut = (steps: readonly Step[]) => play(steps, tabs, server, String((account += 1)))

  for (const seed of seeds) {
    const steps = writeScenario(seed, LENGTH, tabs.length)
    if (!(await tryOut(steps)).length) continue
    const shortest = await shorten(steps, async (fewer) => (await tryOut(fewer)).length > 0)
    const faults = await tryOut(shortest)
    expect.fail(`seed ${seed}\n${shortest.map(describeStep).join('\n')}\n\n${faults.join('\n')}`)
  }
}, 600_000)

/** Leaves out whatever the failure doesn't need. */
async function shorten(steps: readonly Step[], fails: (steps: readonly Step[]) => Promise<boolean>) {
  let shortest = steps
  for (let size = Math.ceil(steps.length / 2); size >= 1; size = size === 1 ? 0 : Math.ceil(size / 2))
    for (let at = 0; at < shortest.length;) {
      const fewer = [...shortest.slice(0, at), ...shortest.slice(at + size)]
      if (await fails(fewer)) shortest = fewer
      else at += size
    }
  return shortest
}

const describeStep = ({ tab, action, kind, pick, faults, overlaps }: Step): string =>
  `  tab ${tab}: ${action} ${kind} #${pick} ${faults.join(' ')}${overlaps ? ' …' : ''}`
