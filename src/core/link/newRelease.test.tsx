import { hasNewRelease } from './newRelease'

test('calls within a short time share one response, but never a failure', async () => {
  const page = () => new Response('<script type="module" src="/assets/index-newer.js"></script>')
  const fetched = vi.spyOn(window, 'fetch').mockImplementation(async () => page())
  fetched.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await expect(hasNewRelease()).rejects.toThrow()
  expect(await hasNewRelease()).toBe(true)
  expect(await hasNewRelease()).toBe(true)
  expect(fetched).toHaveBeenCalledTimes(2)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  await hasNewRelease()
  expect(fetched).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})
