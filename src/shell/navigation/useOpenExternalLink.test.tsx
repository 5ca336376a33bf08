import { expect, test, vi } from 'vitest'
import { openExternalLink } from './useOpenExternalLink'

test("on phones, links open in the app's browser page, except for pages of the app's own server", () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Android')
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  openExternalLink('http://news.example/a')
  expect(window.location.search).toBe(`?url=${encodeURIComponent('https://news.example/a')}`)
  openExternalLink(window.location.origin)
  expect(open.mock.calls).toEqual([[window.location.origin, '_blank', 'noopener']])
})
