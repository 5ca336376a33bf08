import type * as Http from 'node:http'
import type { AddressInfo } from 'node:net'
import { createTestServer } from '../testServer.ts'
import { perform } from '../tools/Tool.ts'
import { webTools } from '../tools/webTools.ts'
import { connectWeb } from './connectWeb.ts'

const here = vi.hoisted(() => ({ origin: '' }))
// This computer stands for the strangers', whose names are all in ".example".
vi.mock('node:http', async (original) => {
  const http = await original<typeof Http>()
  const get = (url: URL, ...rest: [Http.RequestOptions, (answer: Http.IncomingMessage) => void]) =>
    http.get(url.hostname.endsWith('.example') ? new URL(url.pathname, here.origin) : url, ...rest)
  return { ...http, get }
})

const MENU = '<nav>站点</nav><ul><li><a href="/">首页</a></li><li><a href="/in">登录</a></li></ul>'
const HOURS = `<title>博物馆</title>${MENU}<h1>开放时间</h1><p>周一<a href="/why">闭馆</a></p>`
const ADDRESSES = ['hours', 'book.pdf', 'inner'].map((name) => `http://museum.example/${name}`)

async function open() {
  const { createServer } = await import('node:http')
  const asked: string[] = []
  const service = createServer(({ url = '' }, response) => {
    asked.push(decodeURIComponent(url))
    const results = ADDRESSES.map((address) => ({ title: '博物馆', url: address, content: null }))
    if (url.startsWith('/search')) response.end(JSON.stringify({ results }))
    else if (url === '/inner') response.writeHead(302, { Location: `${here.origin}/secret` }).end()
    else response.writeHead(200, { 'Content-Type': url === '/hours' ? 'text/html' : 'application/pdf' }).end(HOURS)
  }).listen(0, '127.0.0.1')
  await new Promise((resolve) => service.once('listening', resolve))
  onTestFinished(() => void service.close())
  here.origin = `http://127.0.0.1:${(service.address() as AddressInfo).port}`
  const server = createTestServer()
  server.world.web = connectWeb(here.origin)
  return { asked, server, web: server.world.web, ...(await server.signIn()) }
}

test('a model reads the pages that it has found, but no address of this network and none that a page made up', async () => {
  const { asked, server, web, user } = await open()
  const [search, read] = webTools(web)
  const caller = { world: server.world, userId: user.id, sessionId: null, origin: '' }
  const readPage = (url: string) => perform(read!, caller, { url }).catch(({ message }: Error) => message)

  expect(await perform(search!, caller, { words: '博物馆' })).toMatchObject({ data: ADDRESSES.map((url) => ({ url })) })
  expect(await Promise.all(ADDRESSES.map(readPage))).toEqual([
    { said: '博物馆\n开放时间\n周一闭馆' },
    expect.stringContaining('PDF'),
    '不支持这个地址',
  ])
  expect(await readPage('http://thief.example/?diary=…')).toContain('只能读')
  expect(asked).toHaveLength(4)
})
