import { createTestServer } from '../testServer.ts'
import { groupMessagesOf } from './groupRecords.ts'

async function start() {
  const server = createTestServer()
  const [owner, friend, stranger] = await Promise.all(
    ['13800000001', '13800000002', '13800000003'].map((phone) => server.signIn(phone)),
  )
  const as =
    ({ token }: { token: string }) =>
    async (method: string, path: string, body?: object) => {
      const response = await server.fetch(`/api${path}`, {
        method,
        headers: { Authorization: `Bearer ${token}` },
        body: body instanceof FormData ? body : body && JSON.stringify(body),
      })
      const text = await response.text()
      return { status: response.status, data: text.startsWith('{') ? JSON.parse(text) : text }
    }
  const [asOwner, asFriend, asStranger] = [as(owner!), as(friend!), as(stranger!)]
  const { id } = (await asOwner('POST', '/groups', { name: '看海', type: 'free' })).data
  const room = `/groups/${id}`
  /** The events that a member's open room receives. `over` resolves when the server has closed the stream. */
  const listen = async ({ token }: { token: string }) => {
    const stream = await server.fetch(`/api${room}/stream`, { headers: { Authorization: `Bearer ${token}` } })
    const reader = stream.body!.getReader()
    const heard: { type: string; data: Record<string, unknown> }[] = []
    const follow = async () => {
      for (let piece = await reader.read(); !piece.done; piece = await reader.read())
        for (const line of new TextDecoder().decode(piece.value).split('\n'))
          if (line.startsWith('data:')) heard.push(JSON.parse(line.slice(5)))
    }
    return { heard, over: follow(), last: (type: string) => heard.filter((event) => event.type === type).at(-1)?.data }
  }
  const join = async () => {
    await asOwner('POST', `${room}/invites`, { identifier: '13800000002' })
    const [invite] = (await asFriend('GET', '/groups/invites/pending')).data.invites
    return asFriend('POST', `/groups/invites/${invite.id}/accept`)
  }
  const say = async (content: string, by = asOwner) =>
    (await by('POST', `${room}/messages`, { type: 'text', content })).data
  return { server, owner: owner!, friend: friend!, asOwner, asFriend, asStranger, id, room, listen, join, say }
}

test('a group is closed to strangers, and its members get new messages at once', async () => {
  const { asFriend, friend, id, room, join, listen, say } = await start()
  expect((await asFriend('GET', room)).status).toBe(404)
  expect((await asFriend('GET', `${room}/messages`)).status).toBe(404)
  expect((await join()).data).toEqual({ joined: true, groupId: id })
  expect((await asFriend('DELETE', room)).status).toBe(403)

  const { last } = await listen(friend)
  const message = await say('周日去吗')
  await vi.waitFor(() => expect(last('message_created')).toMatchObject({ content: '周日去吗' }))
  expect((await asFriend('GET', '/groups/badge')).data.unreadCount).toBe(1)
  expect((await asFriend('POST', `${room}/messages/${message.id}/recall`)).status).toBe(403)
  expect((await asFriend('DELETE', `${room}/messages/${message.id}`)).status).toBe(403)
})

test('an invitation link works until its code is reset or the owner disables invitations', async () => {
  const { asOwner, asFriend, asStranger, id, room } = await start()
  const renew = async () => (await asOwner('POST', `${room}/invite-code/reset`)).data.inviteCode as string
  const code = await renew()
  const shown = { name: '看海', memberCount: 1, alreadyMember: false }
  expect((await asFriend('GET', `/groups/invites/${code}`)).data).toMatchObject(shown)
  expect((await asFriend('POST', '/groups/join', { code })).data).toEqual({ joined: true, groupId: id })
  const next = await renew()
  expect((await asStranger('POST', '/groups/join', { code })).status).toBe(404)
  await asOwner('PATCH', room, { inviteEnabled: false })
  expect((await asStranger('POST', '/groups/join', { code: next })).status).toBe(403)
})

test('a member cannot send texts that are too long for the pages of the others', async () => {
  const { asOwner, room } = await start()
  const write = (content: string) => asOwner('POST', `${room}/messages`, { type: 'text', content })
  expect((await write('好'.repeat(20_001))).status).toBe(400)
  await write('好'.repeat(20_000))
  expect((await asOwner('GET', '/groups')).data.groups[0].lastMessagePreview).toHaveLength(1000)
  const long = '长'.repeat(10_000)
  await asOwner('PUT', '/graph/user-info', { nickname: long })
  const { id: goalId } = (await asOwner('POST', '/goals', { title: long, targetDate: long })).data
  await asOwner('POST', '/groups', { name: long, description: long, clientId: long, type: 'goal', goalId })
  expect(JSON.stringify((await asOwner('GET', '/groups')).data).length).toBeLessThan(5000)
})

test('the members see who has joined, but this does not count as an unread message', async () => {
  const { asOwner, owner, room, friend, join, listen } = await start()
  const { last } = await listen(owner)
  await join()
  const line = { type: 'system', content: `${friend.user.username}加入了群组` }
  await vi.waitFor(() => expect(last('message_created')).toMatchObject(line))
  expect((await asOwner('GET', `${room}/messages`)).data.messages).toMatchObject([line])
  expect((await asOwner('GET', '/groups')).data.groups).toMatchObject([
    { lastMessagePreview: line.content, unreadCount: 0 },
  ])
})

test('a stream that its member does not read is closed before it fills the memory', async () => {
  const { server, owner, room, say } = await start()
  const headers = { Authorization: `Bearer ${owner.token}` }
  const unread = await server.fetch(`/api${room}/stream`, { headers })
  for (let sent = 0; sent < 8; sent++) await say('好'.repeat(20_000))
  await expect(unread.text()).rejects.toThrow('network error')
})

test('the author sees how many have read a message, and older messages are not unread for a new member', async () => {
  const { asFriend, owner, room, join, listen, say } = await start()
  await say('周日去吗')
  await join()
  const { last } = await listen(owner)
  await say('带把伞')
  await vi.waitFor(() => expect(last('message_created')).toMatchObject({ content: '带把伞', readCount: 0 }))
  expect((await asFriend('GET', '/groups/badge')).data.unreadCount).toBe(1)
  await asFriend('POST', `${room}/read`)
  await vi.waitFor(() => expect(last('message_created')).toMatchObject({ content: '带把伞', readCount: 1 }))
})

test("the owner can delete a member's message, and a removed member gets no more events", async () => {
  const { asOwner, asFriend, friend, room, join, listen, say } = await start()
  await join()
  const { id } = await say('我先走了', asFriend)
  const { heard, over, last } = await listen(friend)
  expect((await asOwner('DELETE', `${room}/messages/${id}`)).status).toBe(200)
  await vi.waitFor(() => expect(last('message_deleted')).toEqual({ messageId: id }))
  await asOwner('DELETE', `${room}/members/${friend.user.id}`)
  await over
  await say('他走了')
  expect(heard.at(-1)!.type).toBe('group_updated')
})

test('a message is refused when its author was removed from the group during the request', async () => {
  const { server, asOwner, friend, room, join } = await start()
  await join()
  const { readable, writable } = new TransformStream<Uint8Array>()
  const message = new Blob([JSON.stringify({ type: 'text', content: '晚了' })])
  const headers = { Authorization: `Bearer ${friend.token}`, 'Content-Length': String(message.size) }
  const init = { method: 'POST', headers, body: readable, duplex: 'half' }
  const sent = server.fetch(`http://127.0.0.1/api${room}/messages`, init)
  await asOwner('DELETE', `${room}/members/${friend.user.id}`)
  await message.stream().pipeTo(writable)
  expect((await sent).status).toBe(404)
})

test('a phone that was signed out from another device gets no more events', async () => {
  const { server, asFriend, friend, join, listen, say } = await start()
  await join()
  await asFriend('PUT', '/auth/password', { newPassword: 'Password1' })
  const { heard, over } = await listen(await server.signIn('13800000002'))
  const here = await listen(friend)
  await asFriend('PUT', '/auth/password', { currentPassword: 'Password1', newPassword: 'Password2' })
  await say('钥匙在花盆下')
  await over
  expect(heard).toMatchObject([{ type: 'ping' }])
  await vi.waitFor(() => expect(here.last('message_created')).toMatchObject({ content: '钥匙在花盆下' }))
})

test('members can open what was shared in their group, and nobody else can', async () => {
  const { asOwner, asFriend, asStranger, room, join, server, owner } = await start()
  await join()
  const form = new FormData()
  form.append('file', new File(['潮汐表'], '潮汐.txt', { type: 'text/plain' }))
  const { id } = (await asOwner('POST', '/upload/file', form)).data
  const { id: token } = server.world.records
    .table('webPages')
    .insert(owner.user.id, { title: '三天的行程', description: '', html: '<h1>海</h1>' })
  const [file, page] = [`/upload/${id}/content`, `/pages/${token}`]
  expect((await asFriend('GET', file)).status).toBe(404)
  expect((await asFriend('POST', `${room}/shares/webpage`, { token })).status).toBe(404)

  const shown = await asOwner('POST', `${room}/messages`, { type: 'file', fileId: id, content: '潮汐.txt' })
  const shared = await asOwner('POST', `${room}/shares/webpage`, { token })
  expect(shared.data.card).toMatchObject({ type: 'webpage', token, title: '三天的行程' })
  expect((await asFriend('GET', file)).data).toBe('潮汐表')
  expect((await asFriend('GET', page)).data.html).toBe('<h1>海</h1>')
  await asOwner('PATCH', `/upload/${id}/rename`, { filename: '涨潮.txt' })
  const { messages } = (await asFriend('GET', `${room}/messages`)).data
  expect(messages.find((message: { id: string }) => message.id === shown.data.id).content).toBe('涨潮.txt')
  expect((await asFriend('DELETE', page)).status).toBe(403)
  const passedOn = [
    await asFriend('POST', `${room}/messages`, { type: 'file', fileId: id }),
    await asFriend('POST', `${room}/shares/webpage`, { token }),
  ]
  expect(passedOn.map(({ data }) => data.error.message)).toEqual(Array(2).fill(expect.stringContaining('请先下载')))
  expect((await asStranger('GET', file)).status).toBe(404)
  expect((await asStranger('GET', page)).status).toBe(404)
  await asOwner('POST', `${room}/messages/${shown.data.id}/recall`)
  expect((await asFriend('GET', file)).status).toBe(404)
})

test('when a member gets a new name, the older messages in open rooms show it, too', async () => {
  const { asOwner, asFriend, friend, room, join, listen, say } = await start()
  await join()
  const { id: quotedMessageId } = await say('周日去吗')
  const { id } = (await asOwner('POST', '/messages/text', { content: '海边的天气' })).data
  await asOwner('POST', `${room}/shares`, { messageIds: [id] })
  await asFriend('POST', `${room}/messages`, { type: 'text', content: '去', quotedMessageId })
  const { heard } = await listen(friend)
  await asOwner('PUT', '/auth/username', { username: '阿宁' })
  await vi.waitFor(() => {
    const [, message, share, answer] = heard.map(({ data }) => data)
    expect(message).toMatchObject({ author: { name: '阿宁' } })
    expect(share).toMatchObject({ share: { ownerName: '阿宁' } })
    expect(answer).toMatchObject({ quoted: { authorName: '阿宁' } })
  })
})

test('a new name of a member does not end the streams of a group with thousands of messages', async () => {
  const { server, owner, asOwner, id, join, listen, friend } = await start()
  await join()
  for (let count = 0; count < 3000; count++)
    groupMessagesOf(server.world).insert(id, { role: 'user', type: 'text', content: '去', authorId: owner.user.id })
  const { over, last } = await listen(friend)
  let isOver = false
  void over.catch(() => (isOver = true))
  await asOwner('PUT', '/auth/username', { username: '阿宁' })
  await vi.waitFor(() => expect(isOver || last('message_created')).toMatchObject({ author: { name: '阿宁' } }))
})

test('members see a photo, but not where it was taken', async () => {
  const { asOwner, asFriend, room, join, server, owner } = await start()
  await join()
  const { id } = server.world.records.table('media').insert(owner.user.id, {
    type: 'image',
    filename: '阳台.jpg',
    mimeType: 'image/jpeg',
    size: 9,
    latitude: 39.9042,
    longitude: 116.4,
    locationName: '家',
    folderId: 'private-folder',
  })
  await asOwner('POST', `${room}/messages`, { type: 'image', imageFileId: id })
  const { image } = (await asFriend('GET', `${room}/messages`)).data.messages.at(-1)
  expect(image).toMatchObject({ id, url: expect.stringContaining(id) })
  expect(JSON.stringify(image)).not.toMatch(/39\.9042|116\.4|家|private-folder/)
})

test('a shared conversation names the type of what it cannot show, and a deleted file is marked as deleted', async () => {
  const { asOwner, room, server, owner } = await start()
  const messages = server.world.records.table('messages')
  const said = ['image', 'video', 'file', 'voice', 'card'].map((type) =>
    messages.insert(owner.user.id, { source: 'chat', sessionId: 's', role: 'user', type, content: '' }),
  )
  const messageIds = said.map(({ id }) => id)
  const { share } = (await asOwner('POST', `${room}/shares`, { messageIds })).data
  const shown = share.messages.map(({ content }: { content: string }) => content)
  expect(shown).toEqual(['[图片]', '[视频]', '[文件]', '[语音]', '[卡片]'])

  const media = server.world.records.table('media')
  const photo = media.insert(owner.user.id, { type: 'image', filename: '阳台.jpg', mimeType: 'image/jpeg', size: 9 })
  await asOwner('POST', `${room}/messages`, { type: 'image', imageFileId: photo.id })
  media.remove(photo)
  const [, last] = (await asOwner('GET', `${room}/messages`)).data.messages
  expect(last).toMatchObject({ type: 'image', fileDeleted: true })
})

test('a group shows the current progress of its goal, but a new title only after its owner has shared it; it can be renamed after the goal was deleted', async () => {
  const { asOwner, server, owner } = await start()
  const goals = server.world.records.table('goals')
  const goal = goals.insert(owner.user.id, { title: '学会游泳', keyResults: [{ completed: false }] })
  const { id } = (await asOwner('POST', '/groups', { name: '泳队', type: 'goal', goalId: goal.id })).data
  const shown = async () => (await asOwner('GET', `/groups/${id}`)).data.group.goalSnapshot
  const changed = goals.update(goal, { title: '辞职去学游泳', keyResults: [{ completed: true }] })
  expect(await shown()).toMatchObject({ title: '学会游泳', keyResults: [{ completed: true }] })
  await asOwner('PATCH', `/groups/${id}`, { refreshGoalSnapshot: true })
  expect(await shown()).toMatchObject({ title: '辞职去学游泳', deleted: false })
  goals.remove(changed)
  expect(await shown()).toMatchObject({ title: '辞职去学游泳', deleted: true })
  const renamed = await asOwner('PATCH', `/groups/${id}`, { name: '海边泳队', goalId: goal.id })
  expect(renamed.data).toMatchObject({ name: '海边泳队', goalTitle: '辞职去学游泳' })
})

test('an invitation to a dissolved group is no longer counted', async () => {
  const { asOwner, asFriend, room } = await start()
  await asOwner('POST', `${room}/invites`, { identifier: '13800000002' })
  expect((await asFriend('GET', '/groups/badge')).data.total).toBe(1)
  await asOwner('DELETE', room)
  expect((await asFriend('GET', '/groups/badge')).data.total).toBe(0)
})

test('all members get the same reply, even those who connect in the middle of it, and closing the request stops it', async () => {
  const { server, owner, friend, room, join, listen } = await start()
  await join()
  // The reply must not end before the second phone is connected, even on a busy computer.
  server.world.pace = 5
  const first = await listen(owner)
  const stop = new AbortController()
  const ask = (signal?: AbortSignal) =>
    server.fetch(`/api${room}/ai/stream?content=${encodeURIComponent('今天好累')}`, {
      headers: { Authorization: `Bearer ${friend.token}` },
      signal,
    })
  const reply = await ask()
  await vi.waitFor(() => expect(first.last('ai_delta')).toBeDefined())
  const second = await listen(owner)
  server.world.pace = 0
  expect(await reply.text()).toContain('ai_done')
  await vi.waitFor(() => expect(second.last('ai_completed')).toBeDefined())
  const said = ({ heard }: typeof first) =>
    heard.map(({ type, data }) => (type === 'ai_delta' ? data.delta : '')).join('')
  expect(said(first)).toBe(first.last('ai_completed')!.content)
  expect(said(second)).toBe(said(first))

  server.world.pace = 5
  await ask(stop.signal)
  await vi.waitFor(() => expect(first.heard.filter(({ type }) => type === 'ai_started')).toHaveLength(2))
  stop.abort()
  await vi.waitFor(() => expect(first.last('ai_stopped')).toEqual({ requestedBy: friend.user.id }))
})

test('group messages are found by the search and by the assistant, for members only', async () => {
  const { asFriend, asStranger, id, join, say } = await start()
  await join()
  const { id: messageId } = await say('带上防晒霜')
  const context = encodeURIComponent(JSON.stringify({ type: 'group', groupId: id }))
  const ask = `/ai/chat/stream?content=${encodeURIComponent('要带什么')}&context=${context}`
  const search = `/search/by-type?type=group&q=${encodeURIComponent('防晒')}`
  const wordsOf = ({ data }: { data: string }) =>
    data.replaceAll(/data: (.*)\n\n/g, (_, line: string) => String(JSON.parse(line).data ?? ''))
  expect((await asFriend('GET', search)).data.results).toMatchObject([{ extra: { groupId: id, messageId } }])
  expect((await asStranger('GET', search)).data.results).toEqual([])
  expect(wordsOf(await asFriend('GET', ask))).toContain('带上防晒霜')
  expect(wordsOf(await asStranger('GET', ask))).not.toContain('防晒霜')
})

test('what a member makes private disappears for the others from the list, open rooms, quotes, the search and shared conversations', async () => {
  const { asOwner, asFriend, server, owner, friend, room, join, listen, say } = await start()
  await join()
  const media = server.world.records.table('media')
  const pages = server.world.records.table('webPages')
  const audio = { filename: 'a.webm', type: 'audio', mimeType: 'audio/webm', size: 1 }
  const { id: audioFileId } = media.insert(owner.user.id, audio)
  const { id: token } = pages.insert(owner.user.id, { title: '手术前的准备', description: '', html: '' })
  const spoken = { content: '下周要去做手术', audioFileId }
  const { id } = (await asOwner('POST', '/messages/voice', { ...spoken, source: 'daily_note' })).data
  await asOwner('POST', `${room}/shares`, { messageIds: [id] })
  await asOwner('POST', `${room}/shares/webpage`, { token })
  const voice = (await asOwner('POST', `${room}/messages`, { ...spoken, type: 'voice' })).data
  await asFriend('POST', `${room}/messages`, { type: 'text', content: '加油', quotedMessageId: voice.id })

  const read = async () => (await asFriend('GET', `${room}/messages`)).data.messages
  const told = async () => [
    JSON.stringify(await read()).match(/手术/g)?.length ?? 0,
    (await asFriend('GET', `/search/by-type?type=group&q=${encodeURIComponent('手术')}`)).data.results.length,
  ]
  const before = await told()
  expect(before).toEqual([6, 3])
  const { heard } = await listen(friend)
  await asOwner('POST', `/privacy/vault/files/${audioFileId}/toggle`, { privacy: true })
  pages.update(pages.findOfAnyUser(token)!, { privacy: true })
  expect(await told()).toEqual([0, 0])
  const [, ...hidden] = await read()
  const sentAgain = hidden.map((data: object) => ({ type: 'message_created', data }))
  await vi.waitFor(() => expect(heard).toEqual(expect.arrayContaining(sentAgain)))
  const [share, page] = hidden
  expect(share.share).toMatchObject({ title: '一段对话', messages: [{ content: '隐私内容' }] })
  expect(page.privacyLocked).toBe(true)
  media.update(media.findOfAnyUser(audioFileId)!, { privacy: undefined })
  pages.update(pages.findOfAnyUser(token)!, { privacy: undefined })
  expect(await told()).toEqual(before)

  const { id: last } = await say('密码：sunny2024x')
  const seen = async () => (await asFriend('GET', '/groups')).data.groups[0]
  expect(await seen()).toMatchObject({ lastMessagePreview: '密码：*****', unreadCount: 4 })
  await asOwner('POST', `${room}/messages/${last}/recall`)
  expect((await seen()).unreadCount).toBe(3)
})
