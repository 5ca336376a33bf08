import { sanitizePageForPicture } from './captureWebPageScreenshot'

const read = (html: string) => new DOMParser().parseFromString(sanitizePageForPicture(html), 'text/html')

test('the page for a picture runs no scripts, loads no other pages and does not redirect', () => {
  const page = read(`<head><base href="https://else.example"><meta http-equiv="refresh" content="0;url=/"></head>
    <h1 ONCLICK="go()">海边</h1><img src="https://a.example/x.png" onload="go()"><svg><script>go()</script></svg>
    <iframe src="/"></iframe><template><b>x</b></template>`)
  expect(page.querySelector('script, iframe, base, template, meta[content^="0"]')).toBeNull()
  expect(page.documentElement.outerHTML).not.toMatch(/go\(\)/)
  expect(page.querySelector('h1')?.textContent).toBe('海边')
  expect(page.head.firstElementChild?.getAttribute('content')).toMatch(/^default-src 'none'/)
})

test('of a page of many thousand lines only the beginning is drawn', () => {
  const page = read(`<main><h1>全部记录</h1>${'<p><b>四月</b>的风</p>'.repeat(1000)}</main><footer>完</footer>`)
  expect(page.body.querySelectorAll('*')).toHaveLength(1000)
  expect(page.querySelector('h1')?.textContent).toBe('全部记录')
})
