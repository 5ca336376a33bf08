import { autolinkHttpsUrls, isPreviewableUrl } from './linkAddresses'

const linked = '[https://a.cn/x](https://a.cn/x)'

test.each([
  ['https://a.cn/x', linked],
  ['看https://a.cn/x。好', `看${linked}。好`],
  ['看\u3000https://a.cn/x\u3000好', `看 ${linked} 好`],
  ['  https://a.cn/x  \n好', `${linked}\n好`],
  [linked, linked],
  ['`curl https://a.cn/x`', '`curl https://a.cn/x`'],
  ['```\ncurl https://a.cn/x\n```', '```\ncurl https://a.cn/x\n```'],
])('%j', (text, expected) => {
  expect(autolinkHttpsUrls(text)).toBe(expected)
})

test.each([
  ['https://www.a.cn/x', true],
  ['https://localhost/x', false],
  ['http://127.0.0.1/x', false],
  ['https://intranet/x', false],
  ['ftp://a.cn', false],
])('%s may be asked for its title: %s', (url, may) => {
  expect(isPreviewableUrl(url)).toBe(may)
})
