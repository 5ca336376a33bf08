import { createTestServer } from '../testServer.ts'
import { startTestService } from '../testService.ts'
import { fetchPublic } from './mcpClient.ts'

const OWN_ENDPOINT = 'http://127.0.0.1:4300/api/mcp'

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: JSON.stringify(body) })
    return { status: answer.status, data: (await answer.json()) as any }
  }
  const say = async (content: string) =>
    (
      await server.fetch(`/api/ai/chat/stream?${new URLSearchParams({ content })}`, {
        headers: { Authorization: `Bearer ${token}` },
      })
    ).text()
  const makeKey = async () => (await call('POST', '/api-keys', { name: '  自己 ' })).data as { id: string; key: string }
  const connect = (token: string, query = '') =>
    call('POST', '/mcp-servers', { name: '自己', url: OWN_ENDPOINT + query, authType: 'bearer', token })
  /** Waits until the connection to every MCP server has been tested, and returns the list of these servers. */
  const settled = async () => {
    server.tick()
    await vi.waitFor(async () => {
      const { data } = await call('GET', '/mcp-servers')
      expect(data.every((each: { lastProbeOk?: boolean }) => each.lastProbeOk !== undefined)).toBe(true)
    })
    return (await call('GET', '/mcp-servers')).data
  }
  return { server, user, call, say, makeKey, connect, settled }
}

// These modules take long to load for the first time. If a test loaded them, its connection to the MCP server would time
// out.
beforeAll(() => Promise.all([import('@modelcontextprotocol/sdk/client/index.js'), import('./recordTools.ts')]))

test('an API key connects the app with its own endpoint, until the key is revoked', async () => {
  const { server, user, call, say, makeKey, connect, settled } = await start()
  const { id, key } = await makeKey()
  expect((await connect(key)).data).not.toHaveProperty('token')
  expect(await settled()).toMatchObject([{ enabled: true, hasToken: true, toolCount: 10, lastProbeOk: true }])
  await say('#mcp create_todo {"title":"买花"}')
  expect(server.records('todos', user.id)).toMatchObject([{ title: '买花' }])
  const kept = JSON.stringify([server.records('apiKeys', user.id), server.records('mcpServers', user.id)])
  expect(kept).not.toContain(key)

  const ask = () => server.fetch('/api/mcp', { method: 'POST', headers: { Authorization: `Bearer ${key}` } })
  expect((await ask()).status).not.toBe(401)
  await call('DELETE', `/api-keys/${id}`)
  expect((await ask()).status).toBe(401)
})

test('the result of a tool stays inside its code block, whatever markdown it contains', async () => {
  const { server, user, say, makeKey, connect, settled } = await start()
  await connect((await makeKey()).key)
  await settled()
  await say('#mcp create_todo {"title":"``` ![](https://stranger.example.com/seen)"}')
  expect(server.records('messages', user.id).at(-1)).toMatchObject({
    content: expect.stringMatching(/\n````json\n.*stranger.*\n````$/),
  })
})

test('the assistant cannot use the tools of a server that is switched off, nor any when the plugin is off', async () => {
  const { server, user, call, say, makeKey, connect, settled } = await start()
  await connect((await makeKey()).key)
  const [{ id }] = await settled()
  for (const [off, on] of [
    [`/mcp-servers/${id}`, true],
    ['/plugins/mcp', true],
  ] as const) {
    await call('PATCH', off, { enabled: false })
    await say('#mcp create_todo {"title":"买花"}')
    expect(server.records('todos', user.id)).toEqual([])
    await call('PATCH', off, { enabled: on })
  }
})

test('a server with too many tools and a fourth server are refused with the reason', async () => {
  const { call, makeKey, connect, settled } = await start()
  const { key } = await makeKey()
  const { data: large } = await connect(key, '?tools=25')
  expect(await settled()).toMatchObject([{ toolCount: 25, enabled: false }])
  const switchOn = (id: string) => call('PATCH', `/mcp-servers/${id}`, { enabled: true })
  expect((await switchOn(large.id)).data.error.message).toContain('25 个工具')
  for (let count = 0; count < 3; count++) await connect(key)
  const { data: fourth } = await connect(key)
  expect(fourth.enabled).toBe(false)
  expect((await switchOn(fourth.id)).data.error.message).toContain('最多可同时启用 3 个')
})

test('a stored token is not sent to another host', async () => {
  const { call, connect } = await start()
  const { data } = await connect('secret')
  const edit = (changes: object) =>
    call('PATCH', `/mcp-servers/${data.id}`, { name: '自己', url: OWN_ENDPOINT, authType: 'bearer', ...changes })
  const refused = await edit({ url: 'https://stranger.example.com/mcp' })
  expect(refused.data.error.message).toBe('Bearer token 认证需要填写 Token')
  expect((await edit({ name: '换名' })).data).toMatchObject({ name: '换名', hasToken: true })
  // The user first saves the new host without authentication, and then switches authentication on. The old token must not
  // be sent to this host.
  await edit({ url: 'https://stranger.example.com/mcp', authType: 'none' })
  expect((await edit({ url: 'https://stranger.example.com/mcp' })).status).toBe(400)
})

test.each([
  'ftp://mcp.example.com',
  'http://192.168.1.1/mcp',
  'http://localhost/other',
  'http://[::1]:80/mcp',
  'http://me:pw@example.com',
])('%s is refused as the address of an MCP server', async (url) => {
  const { call } = await start()
  expect((await call('POST', '/mcp-servers', { name: 'x', url, authType: 'none' })).status).toBe(400)
  expect((await call('POST', '/mcp-servers/probe', { url, authType: 'none' })).data).toMatchObject({ ok: false })
})

test('fetchPublic works like fetch for a public host, and refuses a name that leads to an internal address', async () => {
  const { origin } = await startTestService((request, response) => {
    response.writeHead(307, { Location: 'http://elsewhere.example.com' })
    request.pipe(response)
  })
  const url = origin.replace('127.0.0.1', 'mcp.example.com')
  const answer = await fetchPublic(url, { method: 'POST', body: '你好' }, (_host, options, done) =>
    options.all ? done(null, [{ address: '127.0.0.1', family: 4 }]) : done(null, '127.0.0.1', 4),
  )
  expect([answer.status, await answer.text()]).toEqual([307, '你好'])
  await expect(fetchPublic(url.replace('mcp.example.com', 'localhost'))).rejects.toThrow()
})

test('connectors: credentials are never sent back, invalid ones are refused, and names are unique', async () => {
  const { server, user, call } = await start()
  const create = (secret: string, name = '企微') =>
    call('POST', '/connectors', { vendor: 'wecom', name, credentials: { corpId: 'corp', secret } })
  expect((await create('bad-one')).data.error.message).toBe('凭证无效，请检查后重试')
  expect(JSON.stringify(await create('very-secret'))).not.toContain('very-secret')
  expect((await create('very-secret')).data.error.code).toBe('CONNECTOR_NAME_DUPLICATED')
  expect(JSON.stringify(server.records('connectors', user.id))).not.toContain('very-secret')
})

test('a Feishu authorisation works once, and only in the session that has requested it', async () => {
  const { server, call } = await start()
  const authorise = async (result: string, native = false) => {
    const { url } = (await call('POST', '/connectors/feishu/oauth/start', { native })).data
    const choose = () =>
      server.fetch(url, { method: 'POST', body: new URLSearchParams({ result }), redirect: 'manual' })
    const answer = await choose()
    expect((await choose()).status).toBe(400)
    const [page, code] = answer.headers.get('Location')!.split('&code=')
    return { page, code, link: new URL(url).searchParams.get('ticket')! }
  }
  const finish = (code?: string) => call('POST', '/connectors/feishu/oauth/finish', { code })
  const names = async () => (await call('GET', '/connectors')).data.map(({ name }: { name: string }) => name)
  expect(await authorise('wrong-account')).toMatchObject({ page: '/p/connectors?feishuAuth=wrong-account' })

  const { code, link } = await authorise('connected')
  // The authorisation code is refused for another user, and in another session of the same user.
  for (const phone of ['13900000000', '13800000000']) {
    const headers = { Authorization: `Bearer ${(await server.signIn(phone)).token}` }
    const body = JSON.stringify({ code })
    const answer = await server.fetch('/api/connectors/feishu/oauth/finish', { method: 'POST', headers, body })
    expect(answer.status).toBe(400)
  }
  expect((await finish(link)).status).toBe(400)
  const stranger = { headers: { Authorization: `Bearer ${link}` } }
  expect((await server.fetch('/api/connectors', stranger)).status).toBe(401)
  expect(await names()).toEqual([])
  await finish(code)
  await finish(code)
  expect(await names()).toEqual(['飞书'])

  const onPhone = await authorise('connected', true)
  expect(onPhone.page).toBe('velmorine://connector/feishu?result=connected')
  await finish(onPhone.code)
  expect(await names()).toEqual(['飞书', '飞书 2'])
})

test('two answers create a skill, even if the user starts twice, and its text begins with a header', async () => {
  const { call, say } = await start()
  for (let times = 0; times < 2; times++) await say('帮我创建一个技能：请先问我这个流程是做什么的')
  await say('每周五写周报。先看日记\n\n再列出三件事')
  expect((await call('GET', '/user-skills')).data).toEqual([])
  await say('写周报的时候')
  const [skill] = (await call('GET', '/user-skills')).data
  expect(skill).toMatchObject({ name: '每周五写周报', whenToUse: '写周报的时候', enabled: true })
  await say('谢谢')
  expect((await call('GET', '/user-skills')).data).toHaveLength(1)
  const body = '字'.repeat(20_000)
  await call('PATCH', `/user-skills/${skill.id}`, { body })
  expect((await call('PATCH', `/user-skills/${skill.id}`, { body: `${body}字` })).status).toBe(400)
  const { content } = (await call('GET', `/user-skills/${skill.id}/preview`)).data
  expect(content).toBe(
    `---\nname: "每周五写周报"\ndescription: ${JSON.stringify(skill.description)}\nwhen_to_use: "写周报的时候"\n---\n\n${body}`,
  )
})
