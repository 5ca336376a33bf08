import { createTestServer } from '../testServer.ts'

test('links and API keys of a deleted account stop working at once, and no data is left two hours later', async () => {
  const server = createTestServer()
  const { records, files } = server.world
  const phone = '13800000021'
  const { token, user } = await server.signIn(phone)
  const other = await server.signIn('13800000022')
  const ask = async (method: string, path: string, body?: object | FormData, as = token) => {
    const answer = await server.fetch(`/api${path}`, {
      method,
      headers: {
        Authorization: `Bearer ${as}`,
        Accept: 'application/json, text/event-stream',
        ...(!(body instanceof FormData) && { 'Content-Type': 'application/json' }),
      },
      body: body instanceof FormData ? body : body && JSON.stringify(body),
    })
    const text = await answer.text()
    return { status: answer.status, data: /^[[{]/.test(text) ? JSON.parse(text) : null }
  }
  const asked = { confirm: true, accountName: phone, password: 'Password1' }
  // The account has no password yet, so a request with a password is refused.
  expect((await ask('POST', '/users/me/delete-request', asked)).status).toBe(400)
  await ask('PUT', '/auth/password', { newPassword: 'Password1' })
  await ask('POST', '/diaries', { content: '只有我知道的事', date: '2026-01-02' })
  const form = new FormData()
  form.append('file', new File(['海'], '外婆.txt', { type: 'text/plain' }))
  const file = (await ask('POST', '/upload/file', form)).data
  const message = (await ask('POST', '/messages/file', { fileFileId: file.id, content: '外婆.txt' })).data
  const { key } = (await ask('POST', '/api-keys', { name: '脚本' })).data
  const { url } = (await ask('POST', '/messages/public-shares', { messageIds: [message.id] })).data
  const readShare = () => ask('GET', `/public/messages/${new URL(url, 'http://x').searchParams.get('token')}`)
  const useKey = () => ask('POST', '/mcp', { jsonrpc: '2.0', id: 1, method: 'tools/list' }, key)
  const group = (await ask('POST', '/groups', { name: '家人' })).data
  await ask('POST', '/groups/join', { code: group.inviteCode }, other.token)
  await ask('POST', `/groups/${group.id}/messages`, { type: 'file', fileId: file.id })
  await ask('POST', `/groups/${group.id}/messages`, { type: 'text', content: '我还在' }, other.token)
  expect([(await readShare()).status, (await useKey()).status]).toEqual([200, 200])

  expect((await ask('POST', '/users/me/delete-request', asked)).status).toBe(200)
  expect([(await readShare()).status, (await useKey()).status]).toEqual([404, 401])
  const next = await server.signIn(phone)
  expect(next.user.id).not.toBe(user.id)

  const begin = Date.now()
  // A file that is uploaded while the others are being deleted must be deleted too.
  vi.spyOn(files, 'remove').mockImplementationOnce(() =>
    files.write(records.table('media').insert(user.id, {}).id, new Uint8Array(1)),
  )
  server.tick(begin + 4000)
  await vi.waitFor(() => expect(server.account(user.id)?.erasedAt).toBeTruthy())
  server.tick(begin + 7200_000)
  await vi.waitFor(() => expect(server.account(user.id)).toBeUndefined())
  for (const trace of [user.id, user.username, '只有我知道', '外婆', file.id])
    expect(records.mentions(trace)).toEqual([])
  expect(await files.names()).toEqual([])
  const left = (await ask('GET', `/groups/${group.id}/messages`, undefined, other.token)).data
  expect(left.messages).toMatchObject([{ type: 'system' }, { content: '我还在' }])
  expect((await ask('GET', `/groups/${group.id}`, undefined, other.token)).data.group.myRole).toBe('owner')
})
