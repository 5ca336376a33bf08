import { createTestServer } from './testServer.ts'

async function start() {
  const server = createTestServer()
  const [owner, friend] = [await server.signIn('13800000001'), await server.signIn('13800000002')]
  const as =
    ({ token }: { token: string }) =>
    async (method: string, path: string, body?: object) => {
      const response = await server.fetch(`/api/groups${path}`, {
        method,
        headers: { Authorization: `Bearer ${token}` },
        body: body && JSON.stringify(body),
      })
      return { status: response.status, data: await response.json() }
    }
  const listen = async (id: string) => {
    const headers = { Authorization: `Bearer ${friend.token}` }
    const stream = await server.fetch(`/api/groups/${id}/stream`, { headers })
    const reader = stream.body!.getReader()
    return async (type: string) => {
      for (let text = ''; !text.includes(`"${type}"`);) text = new TextDecoder().decode((await reader.read()).value)
    }
  }
  return { server, owner, friend, asOwner: as(owner), asFriend: as(friend), listen }
}

test('a group is closed to strangers, and its members hear each other at once', async () => {
  const { owner, friend, server, asOwner, asFriend, listen } = await start()
  const { id } = (await asOwner('POST', '', { name: '看海', type: 'free' })).data
  expect((await asFriend('GET', `/${id}`)).status).toBe(404)
  expect((await asFriend('GET', `/${id}/messages`)).status).toBe(404)

  await asOwner('POST', `/${id}/invites`, { identifier: '13800000002' })
  const [invite] = (await asFriend('GET', '/invites/pending')).data.invites
  expect((await asFriend('POST', `/invites/${invite.id}/accept`)).data).toEqual({ joined: true, groupId: id })
  expect((await asFriend('DELETE', `/${id}`)).status).toBe(403)

  const heard = await listen(id)
  const message = (await asOwner('POST', `/${id}/messages`, { type: 'text', content: '周日去吗' })).data
  await heard('message_created')
  expect((await asFriend('GET', '/badge')).data.unreadCount).toBe(1)
  expect((await asFriend('POST', `/${id}/messages/${message.id}/recall`)).status).toBe(403)

  const headers = { Authorization: `Bearer ${owner.token}` }
  const reply = await server.fetch(`/api/groups/${id}/ai/stream?content=hi`, { headers })
  expect(await reply.text()).toContain('ai_done')
  await heard('ai_completed')
  expect(friend.user.id).not.toBe(owner.user.id)
})
