import { readOwnRecords } from './cloudtasks/ownRecords.ts'
import { readPermissions } from './cloudtasks/permissions.ts'
import { allMediaOf, mediaUrlAt } from './media.ts'
import { createTestServer } from './testServer.ts'
import { userClock } from './userClock.ts'
import { hideFile, showFile } from './vault/privateFiles.ts'

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: unknown, as = token) => {
    const isForm = body instanceof FormData
    const response = await server.fetch(`http://127.0.0.1/api${path}`, {
      method,
      body: body === undefined || isForm ? body : JSON.stringify(body),
      headers: { Authorization: `Bearer ${as}`, ...(!isForm && { 'Content-Type': 'application/json' }) },
    })
    return { status: response.status, data: await response.json() }
  }
  return { server, user, call }
}

test('a record that is sent twice is stored once, and other users cannot reach it', async () => {
  const { server, call } = await start()
  const diary = { clientId: 'c1', content: '海边', date: '2024-05-01' }
  const first = await call('POST', '/diaries', diary)
  const again = await call('POST', '/diaries', diary)
  expect(first.status).toBe(201)
  expect(again.data.id).toBe(first.data.id)

  const { token } = await server.signIn('13900000000')
  expect((await call('GET', `/diaries/${first.data.id}`, undefined, token)).status).toBe(404)
  expect((await call('PUT', `/diaries/${first.data.id}`, { content: '' }, token)).status).toBe(404)
  expect((await call('GET', '/diaries', undefined, token)).data.total).toBe(0)
})

test.each([
  ['/diaries', { content: 'a' }],
  ['/goals', { title: 'a', keyResults: [{ text: 'b' }] }],
  ['/todos', { title: 'a' }],
  ['/tags', { name: 'a' }],
])('every write to %s raises updatedAt', async (path, body) => {
  const { call } = await start()
  const made = (await call('POST', path, body)).data
  const changed = (await call('PUT', `${path}/${made.id}`, body)).data
  const changedAgain = (await call('PUT', `${path}/${made.id}`, body)).data
  expect(made.updatedAt < changed.updatedAt && changed.updatedAt < changedAgain.updatedAt).toBe(true)
  expect((await call('GET', `${path}/${made.id}`)).data).toEqual(changedAgain)
})

test('an injected fault can lose the response of a request that took effect', async () => {
  const { server, user, call } = await start()
  server.fail({ path: '/tags', method: 'POST', drop: true, applied: true, times: 1 })
  await expect(call('POST', '/tags', { name: '海' })).rejects.toThrow(TypeError)
  expect(server.records('tags', user.id)).toHaveLength(1)
  expect((await call('GET', '/tags')).status).toBe(200)
})

test('call records are paginated, newest first', async () => {
  const { call } = await start()
  for (const durationSec of [1, 2, 3])
    await call('POST', '/ai/call/records', { durationSec, endedAt: `2026-01-0${durationSec}`, transcript: [] })
  const first = (await call('GET', '/ai/call/records?limit=2')).data
  const second = (await call('GET', `/ai/call/records?limit=2&cursor=${first.nextCursor}`)).data
  const lengths = (page: { items: { durationSec: number }[] }) => page.items.map((item) => item.durationSec)
  expect([lengths(first), first.hasMore]).toEqual([[3, 2], true])
  expect([lengths(second), second.hasMore]).toEqual([[1], false])
})

test('the recording of a call still plays in the chat a year later, but not once it is private or deleted', async () => {
  const { server, call } = await start()
  const body = new FormData()
  body.append('file', new File(['a'], 'a.webm', { type: 'audio/webm' }))
  const audioFileId = (await call('POST', '/upload/audio', body)).data.id
  const { callRecordId } = (await call('POST', '/ai/call/records', { durationSec: 9 })).data
  await call('PATCH', `/ai/call/records/${callRecordId}/audio`, { audioFileId })
  await call('GET', `/ai/call/records/${callRecordId}`)
  const readUrl = async () => (await call('GET', '/ai/chat-history')).data.messages[0].card.audioUrl
  const url = await readUrl()
  vi.useFakeTimers({ now: Date.now() + 365 * 24 * 3600_000, toFake: ['Date'] })
  expect((await server.fetch(url)).status).toBe(200)
  vi.useRealTimers()

  const recording = () => allMediaOf(server.world).findOfAnyUser(audioFileId)!
  hideFile(server.world, recording())
  expect(await readUrl()).toBeUndefined()
  showFile(server.world, recording())
  expect(await readUrl()).toContain(audioFileId)
  await call('DELETE', `/upload/${audioFileId}?hard=true`)
  expect(await readUrl()).toBeUndefined()
})

test('a page that was left open for weeks can still load its files', async () => {
  const { server, call } = await start()
  const body = new FormData()
  body.append('file', new File(['a'], 'a.webm', { type: 'audio/webm' }))
  const { url } = (await call('POST', '/upload/audio', body)).data
  vi.useFakeTimers({ now: Date.now() + 25 * 24 * 3600_000, toFake: ['Date'] })
  expect((await server.fetch(url)).status).toBe(200)
  vi.useRealTimers()
})

test.each([
  ['diaries', ['date', 'content', 'tags', 'imageIds', 'relatedGoalIds', 'location']],
  ['goals', ['title', 'description', 'keyResults', 'order']],
  ['todos', ['title', 'time', 'order', 'goalId']],
  ['tags', ['color']],
  ['messages/voice', ['content', 'duration', 'imageFileIds']],
])('null in any field of /%s breaks no list and no search', async (path, fields) => {
  const { call } = await start()
  const nulls = Object.fromEntries(fields.map((name) => [name, null]))
  const made = await call('POST', `/${path}`, { name: 'a', ...nulls, clientId: 'c' })
  expect(made.status).toBe(201)
  const lists = `/${path.split('/')[0]} /search?q=a /search/heatmap /tags /users/me/stats /notes/stats/heatmap`
  for (const list of lists.split(' ')) expect([list, (await call('GET', list)).status]).toEqual([list, 200])
})

test('a diary remains when its picture is deleted, and a device that still refers to the picture can save the text', async () => {
  const { server, call, user } = await start()
  const picture = { type: 'image', filename: 'a.png', size: 1, mimeType: 'image/png' }
  const imageIds = [server.world.records.table('media').insert(user.id, picture).id]
  const diary = (await call('POST', '/diaries', { content: 'a', imageIds })).data
  expect(diary.images).toHaveLength(1)
  await call('DELETE', `/upload/${imageIds[0]}?hard=true`)
  expect((await call('GET', '/diaries')).data.data[0]).toMatchObject({ content: 'a', images: [] })
  expect((await call('PUT', `/diaries/${diary.id}`, { content: 'b', imageIds })).data.content).toBe('b')
})

test('a message remains when one of its pictures is deleted, if it has others or text', async () => {
  const { server, call, user } = await start()
  const upload = () =>
    server.world.records.table('media').insert(user.id, { type: 'image', filename: 'a.png', size: 1 }).id
  const [one, other] = [upload(), upload()]
  const send = async (imageFileIds: string[], content = '[图片]') =>
    (await call('POST', '/messages/image', { imageFileIds, content, source: 'daily_note' })).data.id
  const [set, words, bare] = [await send([one, other]), await send([one], '今天的花'), await send([one])]
  expect((await call('DELETE', `/upload/${one}?hard=true`)).data).toEqual({ deletedMessageIds: [bare] })
  expect((await call('GET', `/messages/${set}`)).data.imageFileIds).toEqual([other])
  expect((await call('GET', `/messages/${words}`)).data).toMatchObject({ type: 'text', content: '今天的花' })
})

test.each(['text', 'voice'])('a %s message that is sent twice is stored once', async (type) => {
  const { server, user, call } = await start()
  const send = () => call('POST', `/messages/${type}`, { content: '海', clientId: 'c1' })
  expect((await send()).data.id).toBe((await send()).data.id)
  expect(server.records('messages', user.id)).toHaveLength(1)
})

test('a session or job that is requested twice with the same clientId is created once', async () => {
  const { server, user, call } = await start()
  const todo = (await call('POST', '/todos', { title: '散步' })).data
  for (const [path, table, body] of [
    [`/todos/${todo.id}/sessions`, 'focusSessions', { actualSeconds: 60 }],
    ['/psychological/relaxation-sessions', 'relaxationSessions', { exerciseId: 'sitting', durationSeconds: 60 }],
    ['/soul/user/refresh', 'soulJobs', {}],
  ] as const) {
    const send = async (clientId: string) => (await call('POST', path, { ...body, clientId })).data
    expect(await send('c1')).toEqual(await send('c1'))
    await send('c2')
    expect([path, server.records(table, user.id).length]).toEqual([path, 2])
  }
})

test('a focus session or exercise that is sent later keeps its real end, unless the clock of the device was wrong', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T04:00:00Z') })
  const { call } = await start()
  const now = '2026-03-02T04:00:00.000Z'
  const { id } = (await call('POST', '/todos', { title: '散步' })).data
  for (const [path, body, seconds] of [
    [`/todos/${id}/sessions`, {}, 'actualSeconds'],
    ['/psychological/relaxation-sessions', { exerciseId: 'sitting' }, 'durationSeconds'],
  ] as const) {
    const send = (endedAt: unknown, duration = 60) => call('POST', path, { ...body, endedAt, [seconds]: duration })
    const ends = ['2026-02-27T22:10:00+08:00', '2026-03-02T05:00:00Z', '1970-01-02T00:00:00Z', 'gestern', undefined]
    const stored = await Promise.all(ends.map(async (endedAt) => (await send(endedAt)).data.endedAt))
    expect(stored).toEqual(['2026-02-27T14:10:00.000Z', now, now, now, now])
    for (const duration of [0, -5, 1e9]) expect((await send(now, duration)).status).toBe(400)
  }
  vi.useRealTimers()
})

test.each([
  ['/todos/{todo}/sessions', {}, '/todos/sessions', 'focusSessions'],
  ['/milestones', { title: 'a', date: null }, '/milestones', 'milestones'],
])(
  'invalid records that POST %s refuses do not break a list that already contains them',
  async (path, body, list, table) => {
    const { server, user, call } = await start()
    const todo = (await call('POST', '/todos', { title: '散步' })).data
    expect((await call('POST', path.replace('{todo}', todo.id), body)).status).toBe(400)
    server.world.records.table(table).insert(user.id, { ...body, todoId: todo.id })
    server.world.records.table(table).insert(user.id, { ...body, todoId: todo.id })
    expect((await call('GET', list)).status).toBe(200)
  },
)

test.each([
  ['POST', '/diaries', { imageIds: 5 }],
  ['POST', '/goals', { title: 'a', keyResults: 5 }],
  ['POST', '/workout/plans', { title: 'a', steps: [null] }],
  ['PUT', '/todos/reorder', { items: 5 }],
])('%s %s refuses %j instead of failing', async (method, path, body) => {
  const { call } = await start()
  expect((await call(method, path, body)).status).toBe(400)
})

test('a photo with an unreadable time is stored without it, and the map still loads', async () => {
  const { server, user, call } = await start()
  const body = new FormData()
  body.append('file', new File(['a'], 'a.png', { type: 'image/png' }))
  body.append('exif', JSON.stringify({ latitude: 30, longitude: 120, shotAt: '不详' }))
  expect((await call('POST', '/upload/image', body)).status).toBe(201)
  expect(server.records('media', user.id)).toMatchObject([{ latitude: 30, shotAt: null }])
  expect((await call('GET', '/map/points')).status).toBe(200)
})

test('a full disk gives 507, so that a device keeps the file for a retry', async () => {
  const { server, call } = await start()
  vi.spyOn(server.world.files, 'write').mockRejectedValue(Object.assign(new Error(), { code: 'ENOSPC' }))
  const body = new FormData()
  body.append('file', new File(['a'], 'a.png', { type: 'image/png' }))
  expect((await call('POST', '/upload/image', body)).status).toBe(507)
})

test('an unchanged list is answered with 304, and the URLs of its photos stay the same all day', async () => {
  const { server, user, call } = await start()
  const photo = { type: 'image', filename: 'a.png', size: 1 }
  const imageIds = [server.world.records.table('media').insert(user.id, photo).id]
  await call('POST', '/diaries', { content: 'a', imageIds })
  const { token } = await server.signIn()
  const read = async (known = '') => {
    const headers = { Authorization: `Bearer ${token}`, 'If-None-Match': known }
    const { status, headers: answered } = await server.fetch('/api/diaries', { headers })
    return { status, tag: answered.get('ETag')!, origin: answered.get('Access-Control-Allow-Origin') }
  }
  const tomorrow = Date.now() + 24 * 3600_000
  vi.useFakeTimers({ now: new Date(tomorrow).setUTCHours(1), toFake: ['Date'] })
  const { tag } = await read()
  vi.setSystemTime(new Date(tomorrow).setUTCHours(20))
  expect(await read(tag)).toEqual({ status: 304, tag, origin: '*' })
  vi.useRealTimers()
  await call('POST', '/diaries', { content: 'b' })
  expect((await read(tag)).status).toBe(200)
})

test("a diary is made from the jottings of that day in the user's time zone", async () => {
  const { server, user, call } = await start()
  await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'Pacific/Auckland' })
  const timestamp = '2026-03-07T20:00:00.000Z'
  const sea = '海'.repeat(50)
  server.world.records
    .table('messages')
    .insert(user.id, { source: 'daily_note', type: 'text', content: sea, createdAt: timestamp })
  expect((await call('POST', '/notes/2026-03-07/summarize')).status).toBe(400)
  const { id, content } = (await call('POST', '/notes/2026-03-08/summarize')).data
  expect(content).toBe(`${sea}。`)
  // The user has edited the diary, so it isn't replaced.
  await call('PUT', `/diaries/${id}`, { content: `${sea}。很蓝\n\n回家了` })
  expect((await call('POST', '/notes/2026-03-08/summarize')).data.content).toBe(`${sea}。很蓝\n\n回家了`)
})

test('a diary that is generated again follows its changed jottings and keeps text written by hand', async () => {
  const { user, server, call } = await start()
  const jot = async (content: string) =>
    (await call('POST', '/messages/text', { source: 'daily_note', content })).data.id
  const [met, fog] = [await jot('见到小明\n\n他瘦了'), await jot('江边起雾')]
  const day = userClock(server.world, user.id).day()
  const organise = async () => (await call('POST', `/notes/${day}/summarize`)).data
  const { id, content, sourceRefs } = await organise()
  // Each paragraph refers to the jotting that it comes from.
  expect(sourceRefs).toEqual([
    { anchor: '见到小明', ids: [met] },
    { anchor: '他瘦了', ids: [met] },
    { anchor: '江边起雾', ids: [fog] },
  ])
  await call('PUT', `/diaries/${id}`, { content: `${content}\n\n回家了` })
  await call('PATCH', `/messages/${met}/content`, { content: '见到晓明\n\n他瘦了' })
  expect((await organise()).content).toBe('见到晓明\n\n他瘦了。\n\n江边起雾。\n\n回家了')
  await call('DELETE', `/messages/${fog}`)
  expect((await organise()).content).toBe('见到晓明\n\n他瘦了。\n\n回家了')
})

test('a voice jotting gets the polished text, unless the user has corrected it', async () => {
  const { user, server, call } = await start()
  const { id } = (await call('POST', '/messages/voice', { source: 'daily_note', voiceText: '嗯，见到小明' })).data
  const polish = () => call('POST', '/ai/voice/polish', { text: '嗯，那个，见到那个小明', messageId: id })
  const content = async () => (await call('GET', `/messages/${id}`)).data.content
  await polish()
  expect(await content()).toBe('见到那个小明')
  await call('PATCH', `/messages/${id}/content`, { content: '见到晓明' })
  await polish()
  expect(await content()).toBe('见到晓明')
  await call('POST', '/messages/image', { source: 'daily_note', content: '[图片]' })
  const day = userClock(server.world, user.id).day()
  expect((await call('POST', `/notes/${day}/summarize`)).data.content).toBe('见到晓明。')
})

test('records that were written offline count for the day on which they were written, in every list', async () => {
  const { server, user, call } = await start()
  await call('PATCH', '/users/me/assistant-settings/timezone', { timeZone: 'Asia/Shanghai' })
  const { id: videoFileId } = server.world.records.table('media').insert(user.id, { filename: 'a', type: 'video' })
  const at = (hour: number) => `2026-03-07T${hour}:30:00.000Z`
  await call('POST', '/messages/text', { source: 'daily_note', content: '海边', timestamp: at(14) })
  const film = { clientId: 'c1', hasVideo: true, videoFileId, content: '海浪', timestamp: at(15) }
  const { id, timestamp } = (await call('POST', '/notes', film)).data
  await call('POST', '/diaries', { content: '一天', date: '2026-03-05' })
  // `timestamp` is the time when the server first received the jotting. It stays the same if the app sends it again.
  expect((await call('POST', '/notes', film)).data).toMatchObject({ id, timestamp, createdAt: at(15) })
  expect(timestamp > at(23)).toBe(true)

  const heatmap = { '2026-03-07': 2, '2026-03-05': 1 }
  expect((await call('GET', '/search/heatmap')).data).toEqual({ heatmap })
  expect((await call('GET', '/notes/stats/heatmap')).data).toEqual({ heatmap, stats: { days: 2, count: 2, chars: 6 } })
  expect((await call('GET', '/search/by-type?type=note&date=2026-03-07')).data.results).toHaveLength(2)
  for (const endedAt of [at(15), 'in the evening']) await call('POST', '/ai/call/records', { endedAt })
  expect((await call('GET', '/search/by-type?type=call&date=2026-03-07')).data.results).toHaveLength(1)
  expect((await call('GET', '/notes/2026-03-07')).data.notes).toHaveLength(2)
  expect((await call('POST', '/notes/2026-03-07/summarize')).data.content).toContain('海边')
  const { sections } = readOwnRecords(server.world, user.id, '随记', readPermissions({}))
  expect(sections[0]?.entries.map(({ day }) => day)).toEqual(['2026-03-07', '2026-03-07'])
})

test.each([
  ['整理我上个月的日记', ['2026-02-28']],
  ['整理最近一周的日记', ['2026-03-25', '2026-03-31']],
  ['整理过去 30 天的日记', ['2026-03-24', '2026-03-25', '2026-03-31']],
  ['整理我的日记', ['2026-02-28', '2026-03-24', '2026-03-25', '2026-03-31']],
])('"%s" reads the diaries of %o', async (prompt, days) => {
  vi.setSystemTime('2026-03-31T12:00:00')
  const { server, user, call } = await start()
  for (const date of ['2026-02-28', '2026-03-24', '2026-03-25', '2026-03-31'])
    await call('POST', '/diaries', { content: '海', date })
  const { sections } = readOwnRecords(server.world, user.id, prompt, readPermissions({}))
  expect(sections[0]?.entries.map(({ day }) => day)).toEqual(days)
  vi.useRealTimers()
})

test('the search finds words of a diary of which only a part is bold', async () => {
  const { call } = await start()
  await call('POST', '/diaries', { content: '江面**风**大', date: '2026-03-08' })
  expect((await call('GET', `/search?q=${encodeURIComponent('风大')}`)).data).toMatchObject([{ title: '江面风大' }])
})

test('the transcript of a private recording appears nowhere, until the recording is no longer private', async () => {
  const { server, user, call } = await start()
  const media = server.world.records.table('media')
  const recording = media.insert(user.id, { filename: 'a.webm', type: 'audio', mimeType: 'audio/webm' })
  const audioFileId = recording.id
  const spoken = { content: '和阿宁去医院', voiceText: '和阿宁去医院', audioFileId }
  await call('POST', '/messages/voice', { ...spoken, source: 'daily_note' })
  await call('POST', '/messages/voice', { ...spoken, source: 'chat' })
  await call('POST', '/messages/text', { content: '买花', source: 'daily_note' })
  const { key } = (await call('POST', '/api-keys', { name: '程序' })).data
  const askProgram = async () => {
    const body = { jsonrpc: '2.0', id: 1, method: 'tools/call', params: { name: 'list_jottings', arguments: {} } }
    const headers = { Authorization: `Bearer ${key}`, Accept: 'application/json, text/event-stream' }
    const request = { method: 'POST', headers: { ...headers, 'Content-Type': 'application/json' } }
    return (await server.fetch('/api/mcp', { ...request, body: JSON.stringify(body) })).text()
  }
  const day = userClock(server.world, user.id).day()
  const places: Record<string, () => unknown> = {
    search: () => call('GET', `/search?q=${encodeURIComponent('医院')}`),
    stars: () => call('GET', '/graph/visualization'),
    conversations: () => call('GET', '/ai/sessions'),
    program: askProgram,
    task: () => readOwnRecords(server.world, user.id, '随记', readPermissions({})),
    diary: () => call('POST', `/notes/${day}/summarize`),
  }
  const tellingPlaces = async () => {
    const telling = []
    for (const [place, look] of Object.entries(places))
      if (/医院|阿宁/.test(JSON.stringify(await look()))) telling.push(place)
    return telling
  }
  expect((await call('POST', `/privacy/vault/files/${audioFileId}/toggle`, { privacy: true })).status).toBe(200)
  expect(await tellingPlaces()).toEqual([])
  media.update(recording, { privacy: false })
  expect(await tellingPlaces()).toEqual(Object.keys(places))
})

test('pictures in stored texts and cards get the current address of the server', async () => {
  const { server, user, call } = await start()
  const signed = (origin: string) => mediaUrlAt(server.world, origin, 'a', 3650)
  const foreign = 'http://b.cn/api/media/a?Expires=1&Signature=2'
  const told = (origin: string) => ({
    content: `![海](${signed(origin)}) ${foreign}`,
    card: { images: [{ url: `${signed(origin)}&x=1` }] },
  })
  const message = { role: 'assistant', source: 'chat', ...told('https://old.cn:4300') }
  const { id } = server.world.records.table('messages').insert(user.id, message)
  expect((await call('GET', `/messages/${id}`)).data).toMatchObject(told('http://127.0.0.1'))
  const diary = (await call('POST', '/diaries', { content: told('https://old.cn:4300').content })).data
  expect(diary.content).toBe(told('http://127.0.0.1').content)
})

test.each([
  ['the name of a picture', `画好了 ![傍晚的海](https://a.cn/${'b'.repeat(200)})`, '画好了 傍晚的海'],
  ['the words before a card', '画好了。\n\n[[card:finance:38b6e4f7-7a76]]', '画好了。'],
])('a search result shows %s, not its address', async (_, content, told) => {
  const { call } = await start()
  await call('POST', '/messages/text', { content })
  expect((await call('GET', `/search?q=${encodeURIComponent('画好')}`)).data).toMatchObject([{ title: told }])
})

test.each([
  ['was written offline', '2024-05-01T08:00:00.000Z', true],
  ['comes from a device with a fast clock', '2999-01-01T00:00:00.000Z', false],
  ['has no readable time', 'gestern', false],
])('a message that %s gets a sensible creation time', async (_, timestamp, isKept) => {
  const { call } = await start()
  const { data } = await call('POST', '/messages/text', { content: 'a', timestamp })
  expect(data.createdAt).toBe(isKept ? timestamp : data.timestamp)
  expect(Date.parse(data.timestamp)).toBeLessThanOrEqual(Date.now())
})

test('a settings request over a slow connection does not undo changes that were saved meanwhile', async () => {
  const { server, call } = await start()
  const { token } = await server.signIn()
  const { readable, writable } = new TransformStream<Uint8Array>()
  const headers = { Authorization: `Bearer ${token}`, 'Content-Length': '9' }
  const init = { method: 'PATCH', headers, body: readable, duplex: 'half' }
  const slow = server.fetch('http://127.0.0.1/api/users/me/settings', init)
  await call('PATCH', '/users/me/toolbar-order', { ids: [] })
  await new Blob(['{"one":1}']).stream().pipeTo(writable)
  await slow
  expect((await call('GET', '/users/me')).data.settings).toEqual({ one: 1, toolbarOrder: [] })
})

test("settings that contain another user's id change only those of the sender", async () => {
  const { server, user, call } = await start()
  const { token } = await server.signIn('13900000000')
  await call('PATCH', '/users/me/appearance', { theme: 'forest' })
  const id = server.records('appearance', user.id)[0]!.id
  await call('PATCH', '/users/me/appearance', { id, userId: user.id, theme: 'rose' }, token)
  expect((await call('GET', '/users/me/appearance')).data.theme).toBe('forest')
  expect((await call('GET', '/users/me/appearance', undefined, token)).data.theme).toBe('rose')
})

test.each<[string, number, string?]>([
  ['http://evil.example', 403],
  ['null', 403],
  ['http://localhost:5173', 200],
  ['http://localhost:5173', 403, '/wechat/agree?redirectUri=http://localhost/login'],
  ['https://app.example', 200, '/wechat/agree?redirectUri=http://localhost/login'],
])('a request from a page of %s gets %i', async (Origin, status, path = '/healthz') => {
  const { server } = await start()
  const headers = { Origin, Host: 'app.example' }
  expect((await server.fetch(`/api${path}`, { headers })).status).toBe(status)
})

test('browsers may not cache private responses, and clear their cache at the sign-out', async () => {
  const { server } = await start()
  const { token } = await server.signIn()
  const ask = async (path: string, method = 'GET') =>
    (await server.fetch(`/api${path}`, { method, headers: { Authorization: `Bearer ${token}` } })).headers
  for (const path of ['/auth/me', '/todos/none', '/pages'])
    expect((await ask(path)).get('Cache-Control')).toBe('no-store')
  const list = await ask('/diaries')
  expect([list.get('Cache-Control'), !!list.get('ETag')]).toEqual([null, true])
  expect((await ask('/auth/logout', 'POST')).get('Clear-Site-Data')).toBe('"cache"')
})

test('a record that is too large is refused, and so is a large upload without a length', async () => {
  const { server, call } = await start()
  const content = 'a'.repeat(21 << 20)
  expect((await call('POST', '/diaries', { content })).status).toBe(413)
  expect((await server.fetch('/api/media/none', { method: 'PUT', body: content })).status).toBe(413)
  const items = Array.from({ length: 10_001 }, () => ({ id: 'a', order: 1 }))
  expect((await call('PUT', '/todos/reorder', { items })).status).toBe(400)
})

test.each([
  ['/todos', 'PUT'],
  ['/goals', 'PATCH'],
])('reordering %s ignores records that another device has deleted', async (path, method) => {
  const { call } = await start()
  const ids: string[] = []
  for (const title of ['一', '二', '三']) ids.push((await call('POST', path, { title })).data.id)
  await call('DELETE', `${path}/${ids[1]}`)
  const items = ids.map((id, at) => ({ id, order: 5 + at }))
  expect((await call(method, `${path}/reorder`, { items })).status).toBe(200)
  expect((await call('GET', `${path}/${ids[2]}`)).data.order).toBe(7)
})

test('a record that another device has deleted does not come back when its creation is repeated', async () => {
  const { call } = await start()
  const todo = { clientId: 'c1', title: '散步' }
  const { id } = (await call('POST', '/todos', todo)).data
  await call('DELETE', `/todos/${id}`)
  expect((await call('POST', '/todos', todo)).data.id).toBe(id)
  expect((await call('GET', '/todos')).data).toEqual([])
})

test('the recommendation for a stuck todo is a small step of that todo, and can be added even if its goal was deleted', async () => {
  const { call } = await start()
  await call('POST', '/goals', { title: '学会游泳', keyResults: [{ text: '办一张卡' }] })
  const { id: goalId } = (await call('POST', '/goals', { title: '搬家' })).data
  await call('POST', '/todos', { title: '交电费', date: '2026-03-02', goalId })
  await call('DELETE', `/goals/${goalId}`)
  const { card } = (await call('POST', '/ai/breakthrough/recommend', { date: '2026-03-05' })).data
  const [{ id: questionId, options }] = card.questions
  const answers = [{ questionId, value: options[0].value }]
  const { recommendations } = (await call('POST', '/ai/recommend-todos', { answers, mode: 'list' })).data
  expect(recommendations).toEqual([{ title: '先做一小步：交电费', estimatedSeconds: 600 }])
})

test('a public link opens only the pictures that it contains, and none once it is revoked', async () => {
  const { server, user, call } = await start()
  const addPhoto = async (filename: string) => {
    const fields = { filename, type: 'image', mimeType: 'image/png', size: 1 }
    const { id } = server.world.records.table<typeof fields>('media').insert(user.id, fields)
    await server.world.files.write(id, new Uint8Array([1]))
    return id
  }
  const [shown, hidden] = [await addPhoto('a.png'), await addPhoto('b.png')]
  // The URL of a picture that 小汐 has drawn has a signature, which is valid for years and must not become public.
  const content = '![海](http://a/api/media/x?Expires=1&Signature=2) 看海'
  const message = { source: 'chat', type: 'image', content, imageFileIds: [shown] }
  const { id: messageId } = server.world.records.table<typeof message>('messages').insert(user.id, message)
  const share = (await call('POST', '/messages/public-shares', { messageIds: [messageId] })).data
  const token = new URL(share.url, 'http://a').searchParams.get('token')
  const read = async () => (await call('GET', `/public/messages/${token}`)).data
  expect(JSON.stringify(await read())).not.toContain('Signature')
  const [{ images }] = (await read()).messages
  const { url } = images[0]
  const open = async (address: string) => (await server.fetch(address)).status
  expect([await open(url), await open(url.replace(shown, hidden))]).toEqual([200, 404])
  await call('DELETE', `/upload/${shown}`)
  expect([await open(url), (await read()).messages[0].images]).toEqual([404, []])
  await call('POST', `/upload/${shown}/restore`)
  expect(await open(url)).toBe(200)
  await call('DELETE', `/messages/public-shares/${share.id}`)
  expect(await open(url)).toBe(404)
})

test('a nickname from the welcome screen replaces the generated name, but not one that the user has chosen', async () => {
  const server = createTestServer()
  const { token } = await server.signIn()
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return (await answer.json()) as { username: string }
  }
  for (const nickname of ['林晚', '阿海']) await ask('PUT', '/graph/user-info', { nickname })
  expect((await ask('GET', '/users/me')).username).toBe('林晚')
})
