import { getAppVersion } from './appVersion'

test('only a successful read is cached, and simultaneous callers share one request', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const fetch = vi.fn(async () => Response.json({ version: '1.2.3' }))
  fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  fetch.mockResolvedValueOnce(Response.json({}))
  vi.stubGlobal('fetch', fetch)
  expect(await getAppVersion()).toBe('0.0.0')
  expect(await getAppVersion()).toBe('0.0.0')
  expect(await Promise.all([getAppVersion(), getAppVersion()])).toEqual(['1.2.3', '1.2.3'])
  expect(await getAppVersion()).toBe('1.2.3')
  expect(fetch).toHaveBeenCalledTimes(3)
})
