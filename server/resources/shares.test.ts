import { addMessage, nextTimestamp } from '../messages.ts'
import { createTestServer } from '../testServer.ts'

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return { status: answer.status, data: await answer.json() }
  }
  const share = async (...messageIds: string[]) => (await call('POST', '/messages/public-shares', { messageIds })).data
  const read = ({ url }: { url: string }) => call('GET', `/public/messages/${url.split('token=')[1]}`)
  const write = async (content: string) =>
    (await call('POST', '/messages/text', { content, source: 'chat' })).data.id as string
  return { server, user, call, share, read, write }
}

test.each([
  ['密码：sunny2024x', '密码：*****'],
  ['卡号 6222 0212 3456 7894', /^卡号 \*+.*7894$/],
  ['看 https://a.cn/x?token=abcdefghijklmnopqrstuvwxyz', undefined],
  ['订单号 20240501123456789，128.50 元，电话 13800000001', undefined],
  ['今天有这些：\n\n- 08:00 起床', undefined],
])('a public link masks the secrets in "%s", in its title too', async (words, shown = words) => {
  const { share, read, write } = await start()
  const link = await share(await write(words))
  const { title, messages } = (await read(link)).data
  const expected = shown instanceof RegExp ? expect.stringMatching(shown) : shown
  expect(messages).toMatchObject([{ content: expected }])
  expect(messages[0].content.startsWith(title)).toBe(true)
  expect(title).not.toContain('\n')
  expect(link.hidesSecrets).toBe(shown !== words)
})

test('a shared conversation shows a long reply below its question, as the chat does', async () => {
  const { server, user, share, read, write } = await start()
  const question = await write('写一首诗')
  const startedAt = nextTimestamp(server.world, user.id)
  const next = await write('短一点')
  const reply = addMessage(server.world, user.id, { role: 'assistant', content: '春眠不觉晓' }, startedAt)
  const { messages } = (await read(await share(question, next, reply.id))).data
  expect(messages.map(({ id }: { id: string }) => id)).toEqual([question, reply.id, next])
})

test('others cannot read the transcript of a recording while it is private or in the trash', async () => {
  const { server, user, call, share, read } = await start()
  const media = server.world.records.table('media')
  const { id } = media.insert(user.id, { filename: 'a.webm', type: 'audio', mimeType: 'audio/webm', size: 1 })
  const spoken = { content: '下周要去做手术', voiceText: '下周要去做手术', audioFileId: id, source: 'daily_note' }
  const link = await share((await call('POST', '/messages/voice', spoken)).data.id)
  const isTold = async () => JSON.stringify((await read(link)).data).includes('手术')
  expect(await isTold()).toBe(true)
  await call('POST', `/privacy/vault/files/${id}/toggle`, { privacy: true })
  expect(await isTold()).toBe(false)
  media.update(media.findOfAnyUser(id)!, { privacy: undefined })
  expect(await isTold()).toBe(true)
  await call('DELETE', `/upload/${id}`)
  expect(await isTold()).toBe(false)
  await call('POST', `/upload/${id}/restore`)
  expect(await isTold()).toBe(true)
})

test('others can read the text beside a video again once the video is deleted permanently', async () => {
  const { server, user, call, share, read } = await start()
  const fields = { filename: 'a.mp4', type: 'video', mimeType: 'video/mp4', size: 1 }
  const { id } = server.world.records.table('media').insert(user.id, fields)
  const written = { content: '第一次骑车', hasVideo: true, videoFileId: id }
  const message = (await call('POST', '/notes', written)).data
  await call('DELETE', `/upload/${id}?hard=true`)
  expect((await read(await share(message.id))).data.messages).toMatchObject([{ content: '第一次骑车' }])
})

test('revoking a link removes its messages from all links, and ends those that have nothing else to show', async () => {
  const { call, share, read, write } = await start()
  const [first, second, deleted] = [await write('一'), await write('二'), await write('三')]
  const [both, one, empty, other] = [
    await share(first, second),
    await share(first),
    await share(first, deleted),
    await share(second),
  ]
  await call('DELETE', `/messages/${deleted}`)
  const latest = await share(first)
  await call('DELETE', `/messages/public-shares/${latest.id}`)
  for (const ended of [one, empty, latest]) expect((await read(ended)).status).toBe(404)
  for (const left of [both, other]) expect((await read(left)).data.messages).toMatchObject([{ content: '二' }])
  await call('DELETE', `/messages/${second}`)
  for (const link of [both, other]) expect((await read(link)).status).toBe(404)
})
