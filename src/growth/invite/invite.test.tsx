import { nativePlugins } from '@/core/platform/nativePlugins'
import * as platform from '@/core/platform/platform'
import { buildInviteLink, shareInvite } from './inviteLinks'

test('the phone app shares the public address instead of its own, and a cancelled share returns false', async () => {
  expect(buildInviteLink('A&B')).toBe(`${location.origin}/invite?code=A%26B`)
  expect(await shareInvite('AB12')).toBe(false)

  vi.spyOn(platform, 'isNativeApp').mockReturnValue(true)
  vi.stubEnv('VITE_WEB_APP_URL', 'https://app.example')
  const share = vi.fn(async ({ url }: { url?: string }) => ({ activityType: url }))
  Object.assign(nativePlugins, { share: { share } })
  expect(await shareInvite('AB12')).toBe(true)
  expect(share.mock.calls[0]![0].url).toBe('https://app.example/invite?code=AB12')
  share.mockRejectedValue(new Error('Share canceled'))
  expect(await shareInvite('AB12')).toBe(false)
})
