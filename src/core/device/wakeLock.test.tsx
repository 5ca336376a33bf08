import { acquireScreenWakeLock, releaseAllScreenWakeLocks, releaseScreenWakeLock } from './wakeLock'

class Lock extends EventTarget {
  released = false
  async release() {
    this.released = true
    this.dispatchEvent(new Event('release'))
  }
}

const locks: Lock[] = []
const held = () => locks.filter(({ released }) => !released).length
const hidePage = (hidden: boolean) => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
  document.dispatchEvent(new Event('visibilitychange'))
}

test('the screen stays on while there is a reason for it and the app is in the foreground', async () => {
  const request = async () => {
    locks.push(new Lock())
    return locks[locks.length - 1]
  }
  Object.defineProperty(navigator, 'wakeLock', { configurable: true, value: { request } })

  void acquireScreenWakeLock()
  void acquireScreenWakeLock()
  await acquireScreenWakeLock('call')
  expect([locks.length, held()]).toEqual([1, 1])
  await releaseScreenWakeLock('call')
  expect(held()).toBe(1)
  hidePage(true)
  await vi.waitFor(() => expect(held()).toBe(0))
  hidePage(false)
  await vi.waitFor(() => expect(held()).toBe(1))
  await releaseScreenWakeLock()
  expect(held()).toBe(0)

  hidePage(true)
  await acquireScreenWakeLock('film')
  expect(held()).toBe(0)
  await releaseAllScreenWakeLocks()
  hidePage(false)
  await acquireScreenWakeLock('film')
  await releaseAllScreenWakeLocks()
  expect([locks.length, held()]).toEqual([3, 0])
  vi.restoreAllMocks()
})
