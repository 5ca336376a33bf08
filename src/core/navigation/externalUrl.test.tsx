import { Capacitor } from '@capacitor/core'
import { openExternalUrl } from './externalUrl'

test('only web, mail and phone URLs are opened outside the app', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  const refused = ['javascript:alert(1)', ' java\nscript:alert(1)', 'data:text/html,x', 'file:///etc/passwd', 'blob:x']
  refused.forEach(openExternalUrl)
  expect(open).not.toHaveBeenCalled()

  openExternalUrl('https://example.com/')
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  openExternalUrl('tel:10086')
  expect(open.mock.calls).toEqual([
    ['https://example.com/', '_blank', 'noopener'],
    ['tel:10086', '_system'],
  ])
  vi.restoreAllMocks()
})
