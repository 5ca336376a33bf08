/*
 * Checks how a user agent is sorted into a platform name and into mobile or desktop, outside a
 * native app.
 */
import { getPlatformName, getWechatPlugin, isDesktopWeb, isMobileUserAgent } from './platform'

// An iPod is mobile but named web, and android wins where electron occurs too.
test.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0)', 'ios', true],
  ['Mozilla/5.0 (iPod touch)', 'web', true],
  ['Mozilla/5.0 (Linux; Android 14) Electron/30', 'android', true],
  ['Mozilla/5.0 (X11; Linux x86_64) Electron/30', 'electron', false],
  ['Mozilla/5.0 (Macintosh) MicroMessenger/8', 'web', false],
])('%s is %s', (userAgent, name, mobile) => {
  vi.stubGlobal('navigator', { userAgent })
  expect([getPlatformName(), isMobileUserAgent(), isDesktopWeb(), getWechatPlugin()]).toEqual([
    name,
    mobile,
    !mobile,
    null,
  ])
})
