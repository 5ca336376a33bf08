import { clearAllChatDrafts, readChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { apiClient } from '@/core/http/apiClient'
import { ApiError } from '@/core/http/ApiError'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { registerVaultFiles } from '@/media/private/vaultFiles'
import { JottingsApi } from '@/services/JottingsApi'
import { MessageApi } from '@/services/MessageApi'
import { SyncEngineService } from '@/sync/SyncEngine'
import { followPrivate } from '@/vault/privacy/followPrivate'
import { allMediaOf } from '../../../../server/media'
import { createTestServer } from '../../../../server/testServer'
import { hideFile, showFile } from '../../../../server/vault/privateFiles'
import type { Jotting } from './list/jotting'
import { NotesManager } from './list/NotesManager'
import { selectionByRow, storedIds } from './select/selectionByRow'
import { deleteJotting } from './sending/deleteJotting'
import { sendText, sendUnsentTexts } from './sending/sendText'
import { keepUnsentText, readUnsentTexts, type UnsentText } from './sending/unsentTexts'

let server: ReturnType<typeof createTestServer>
let userId: string
let manager: NotesManager

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
  clearAllChatDrafts()
  await clearAllData()
  server = createTestServer()
  userId = (await signInTo(server)).id
  manager = new NotesManager()
})
afterEach(() => {
  vi.restoreAllMocks()
})

const host = (list = manager) => ({ list, draftKey: 'page:/notes/', reportSaved: () => undefined })
const shown = () => manager.store.getState().messages
const contents = () => shown().map(({ content }) => content)
const atServer = () => server.records('messages', userId).map(({ content }) => content)
const jot = (content: string) => JottingsApi.createText({ content }, { queueOffline: false })

test('a jotting is listed before its request is sent, and only once after all copies have arrived', async () => {
  await manager.open()
  const sending = sendText(host(), '玉兰开了')
  expect(shown()).toMatchObject([{ content: '玉兰开了', sending: true }])
  await sending
  await manager.syncNotes()
  await manager.open()
  expect(shown()).toMatchObject([{ content: '玉兰开了' }])
  expect(shown()[0]!.sending).toBeFalsy()
  expect(atServer()).toEqual(['玉兰开了'])
})

test('a jotting that was being sent when the app closed is sent once at the next start, whatever page is opened', async () => {
  let giveUp = () => {}
  const unanswered = new Promise((_, reject) => {
    giveUp = () => reject(new ApiError('', 400))
  })
  vi.spyOn(apiClient, 'post').mockReturnValueOnce(unanswered)
  const closed = sendText(host(), '刚写完就关掉')
  vi.resetModules()
  const next = await import('./sending/sendText')
  const { NotesManager: NextManager } = await import('./list/NotesManager')
  const { apiClient: nextClient } = await import('@/core/http/apiClient')
  nextClient.setToken(apiClient.getToken()!)
  const later = host(new NextManager())
  const [{ writtenAt }] = readUnsentTexts() as [UnsentText]
  const opening = next.sendAbandonedTexts()
  await next.sendUnsentTexts(later)
  await opening
  expect(server.records('messages', userId)).toMatchObject([{ content: '刚写完就关掉', createdAt: writtenAt }])
  keepUnsentText({ clientId: 'c', content: '还在首页', writtenAt })
  await next.sendAbandonedTexts()
  expect([atServer(), readUnsentTexts()]).toEqual([['刚写完就关掉', '还在首页'], []])
  // The first request still has no response. `giveUp` ends it, so that it doesn't disturb the next test. It ends with the
  // status 400, because the app would repeat it after other errors.
  giveUp()
  await closed
})

test('a jotting that was stored offline just before the app closed is listed once at the next start', async () => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await sendText(host(), '刚存下就关掉')
  const [row] = await db.noteMessages.toArray()
  const { clientId = '', createdAt } = row!
  keepUnsentText({ clientId, content: '刚存下就关掉', writtenAt: createdAt.toISOString() })
  const later = new NotesManager()
  await Promise.all([later.open(), sendUnsentTexts(host(later))])
  expect([later.store.getState().messages.length, await db.noteMessages.count()]).toEqual([1, 1])
})

test('a text that another window is sending is not sent by this one', async () => {
  keepUnsentText({ clientId: 'c', content: '那边还在发', writtenAt: new Date().toISOString() })
  const locks = { query: async () => ({ held: [{ name: 'velmorine:jotting:c' }] }) }
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true })
  onTestFinished(() => void Reflect.deleteProperty(navigator, 'locks'))
  await sendUnsentTexts(host())
  expect([contents(), atServer()]).toEqual([[], []])
})

test('a text that the server refuses goes back to the composer', async () => {
  server.fail({ path: '/messages/text', times: 1, status: 400 })
  await sendText(host(), '写得太长')
  expect(contents()).toEqual([])
  expect(readChatDraft('page:/notes/')?.text).toBe('写得太长')
  await sendUnsentTexts(host())
  expect(atServer()).toEqual([])
})

test.each([
  ['once when the answer is lost once', 1, 0, 1],
  ['once when all answers are lost, and the user sends the text again from the composer', 4, 0, 1],
  ['twice when all answers are lost, and the user sends the same text a quarter of an hour later', 4, 900_000, 2],
])('a jotting for an earlier day is stored %s', async (_, times, later, count) => {
  const yesterday = { date: '2026-03-11' }
  server.fail({ path: '/notes', method: 'POST', drop: true, applied: true, times })
  await sendText(host(), '外婆家的桂花开了', yesterday)
  const now = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => now + later)
  if (readChatDraft('page:/notes/')) await sendText(host(), '外婆家的桂花开了', yesterday)
  const note = { content: '外婆家的桂花开了', ...yesterday }
  expect(server.records('messages', userId)).toMatchObject(Array(count).fill(note))
})

test('earlier jottings stay in view while a new one waits for the connection', async () => {
  const timestamp = '2026-03-12T08:12:50.000Z'
  await JottingsApi.createText({ content: '早上', timestamp }, { queueOffline: false })
  await manager.open()
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await sendText(host(), '晚上')
  await manager.open()
  expect(manager.shown(manager.store.getState()).map(({ content }) => content)).toEqual(['早上', '晚上'])
})

test('a jotting that was selected before it was sent stays selected afterwards, and can be shared then', async () => {
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await sendText(host(), '车上写的')
  const chosen: string[] = []
  const rows = {
    selectionMode: true,
    selectedMessageIds: chosen,
    enterSelection: ({ id }: { id: string }) => void chosen.push(id),
    toggleSelectedMessage: vi.fn(),
    exitSelection: vi.fn(),
  }
  const selection = () => selectionByRow(rows, shown())
  selection().enterSelection(shown()[0]!)
  const [before] = selection().selectedMessageIds
  expect(await storedIds([before!])).toBeUndefined()
  link.mockRestore()
  await new SyncEngineService().sync()
  const { id } = server.records('messages', userId)[0]!
  expect(await storedIds([before!])).toEqual([id])
  await manager.open()
  expect(selection().selectedMessageIds).toEqual([id])
})

test('deleting a jotting that waits for the connection also removes it from the sync queue', async () => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await sendText(host(), '留下')
  await sendText(host(), '删掉')
  await deleteJotting(manager, shown()[1]!.id)
  expect(contents()).toEqual(['留下'])
  expect(await db.syncQueue.toArray()).toMatchObject([{ payload: { content: '留下' } }])
})

test('a jotting that is deleted while the server creates it is deleted there too, and does not come back', async () => {
  vi.spyOn(JottingsApi, 'createText').mockImplementationOnce(async ({ content }) => {
    const made = await jot(content)
    await deleteJotting(manager, shown()[0]!.id)
    return made
  })
  await sendText(host(), '写错了')
  await manager.open()
  expect([contents(), atServer()]).toEqual([[], []])
})

test('when the server already has a jotting that still waits here, only the server’s copy is listed, and can be deleted', async () => {
  await apiClient.post('/messages/text', { content: '泳池', source: 'daily_note', clientId: 'task' })
  await manager.open()
  const [copy] = shown()
  manager.showFound({
    id: 'image-temp-1',
    clientId: 'task',
    role: 'user',
    type: 'text',
    content: '泳池',
    sending: true,
  })
  expect(shown()).toEqual([copy])
  await deleteJotting(manager, copy!.id)
  expect(atServer()).toEqual([])
})

test('a jotting that is deleted during a sync does not come back with the response', async () => {
  const { id } = await jot('一')
  await jot('二')
  await manager.open()
  const getSince = MessageApi.getSince
  vi.spyOn(MessageApi, 'getSince').mockImplementationOnce(async (request) => {
    const news = await getSince(request)
    await deleteJotting(manager, id)
    return news
  })
  await manager.syncNotes()
  expect(contents()).toEqual(['二'])
})

test('what another device writes or corrects appears once, in its place, and what it deletes disappears', async () => {
  const first = await jot('一')
  await jot('二')
  const last = await jot('删掉的')
  await manager.open()
  await apiClient.delete(`/messages/${last.id}`)
  await JottingsApi.updateContent(first.id, '一，改过', { serverOnly: true })
  await jot('三')
  await manager.syncNotes()
  await manager.syncNotes()
  expect(contents()).toEqual(['一，改过', '二', '三'])
})

test('an edit that is not sent yet stays in the list while another device changes the same jotting', async () => {
  const { id } = await jot('午饭吃面')
  await manager.open()
  const stop = server.fail({ path: '/', drop: true })
  await JottingsApi.updateContent(id, '午饭吃面，加辣')
  stop()
  await JottingsApi.updateContent(id, '周六午饭吃面', { serverOnly: true })
  await manager.syncNotes()
  expect(contents()).toEqual(['午饭吃面，加辣'])
})

test('a jotting that another device moves to the private space is hidden offline too, and comes back when it is moved out', async () => {
  registerVaultFiles({ followPrivate } as never)
  const media = allMediaOf(server.world)
  const { id } = media.insert(userId, { type: 'image', mimeType: 'image/png', filename: 'a.png', size: 1 })
  await apiClient.post('/messages/image', { source: 'daily_note', imageFileId: id, content: '和她在海边' })
  await manager.open()
  const [shownPicture] = shown()
  await fileStorageService.cacheMedia(shownPicture!.imageUrl!, new Blob(['a'], { type: 'image/png' }))
  const withoutLink = async () => {
    const stop = server.fail({ path: '/', drop: true })
    const later = new NotesManager()
    await later.open()
    stop()
    return later.shown(later.store.getState()).map(({ content }) => content)
  }
  expect(await withoutLink()).toEqual(['和她在海边'])
  hideFile(server.world, media.find(userId, id)!)
  await manager.syncNotes()
  await vi.waitFor(async () => expect(await db.fileCache.count()).toBe(0))
  expect(await withoutLink()).toEqual([])
  showFile(server.world, media.find(userId, id)!)
  await manager.syncNotes()
  expect(await withoutLink()).toEqual(['和她在海边'])
})

test('older pages join an old jotting that a link had opened, without gaps or duplicates', async () => {
  const made = []
  for (let at = 0; at < 120; at += 1) made.push(await jot(String(at)))
  await manager.open()
  expect(contents()).toEqual(made.slice(70).map(({ content }) => content))
  manager.showFound(made[3] as unknown as Jotting)
  expect(contents().slice(0, 2)).toEqual(['3', '70'])
  await jot('120')
  await manager.syncNotes()
  while (manager.store.getState().hasMore) await manager.loadMoreMessages()
  expect(contents()).toEqual(Array.from({ length: 121 }, (_, at) => String(at)))
})

test('loading older pages before the newest page has arrived leaves no gap', async () => {
  for (let count = 0; count < 120; count += 1) await jot(`第 ${count} 条`)
  server.fail({ path: '/messages/recent', times: 2, delay: 100 })
  const opening = manager.open()
  await expect.poll(() => shown().length).toBe(50)
  await manager.loadMoreMessages()
  await opening
  while (manager.store.getState().hasMore) await manager.loadMoreMessages()
  expect(contents()).toEqual(atServer())
})

test('jottings that were deleted on another device since the last visit leave no gap', async () => {
  for (let count = 0; count < 60; count += 1) await jot(`第 ${count} 条`)
  await apiClient.delete(`/messages/${server.records('messages', userId).at(-1)!.id}`)
  await manager.open()
  await manager.loadMoreMessages()
  expect(contents()).toEqual(atServer())
})

test('jottings that are deleted on another device while the list is open disappear and leave no gap', async () => {
  for (let count = 0; count < 120; count += 1) await jot(`第 ${count} 条`)
  await manager.open()
  for (const { id } of server.records('messages', userId).slice(-10)) await apiClient.delete(`/messages/${id}`)
  while (manager.store.getState().hasMore) await manager.loadMoreMessages()
  expect(contents()).toEqual(atServer())
  // The user returns to the list after the oldest jotting was deleted.
  await apiClient.delete(`/messages/${server.records('messages', userId)[0]!.id}`)
  await manager.open()
  expect(contents()).toEqual(atServer())
})

test('a jotting that is deleted on the page of its goal also disappears from the list of all jottings', async () => {
  for (const content of ['早上', '晚上']) await jot(content)
  await manager.open()
  await deleteJotting(new NotesManager(), shown()[0]!.id)
  await manager.open()
  expect(contents()).toEqual(['晚上'])
})

test.each([0, 49])('a card is left out of the list, also if it is the oldest entry of a page (%d)', async (place) => {
  for (let at = 0; at < 99; at += 1)
    if (at === place)
      await apiClient.post('/messages/text', { content: '卡片', source: 'daily_note', card: { type: 'todo' } })
    else await jot(`第 ${at} 条`)
  await manager.open()
  await manager.loadMoreMessages()
  await manager.loadMoreMessages()
  expect([contents(), manager.store.getState().hasMore]).toEqual([atServer().filter((_, at) => at !== place), false])
})

test('offline, the list knows that older jottings are missing, and loads them once the server is back', async () => {
  for (let at = 0; at < 60; at += 1)
    await apiClient.post('/messages/text', { content: String(at), source: 'daily_note' })
  await manager.open()
  const returnLink = server.fail({ path: '/messages', drop: true })
  await manager.loadMoreMessages()
  expect(manager.store.getState()).toMatchObject({ hasMore: true, hasMissedOlder: true })
  returnLink()
  await manager.loadMoreMessages()
  expect([contents(), manager.store.getState().hasMissedOlder]).toEqual([atServer(), false])
})

test('jottings that were written on another device since the last visit leave no gap', async () => {
  for (let at = 0; at < 5; at += 1) await jot(String(at))
  for (let at = 5; at < 65; at += 1)
    await apiClient.post('/messages/text', { content: String(at), source: 'daily_note' })
  await manager.open()
  expect(contents()[0]).toBe('15')
  while (manager.store.getState().hasMore) await manager.loadMoreMessages()
  expect(contents()).toEqual(Array.from({ length: 65 }, (_, at) => String(at)))
})

test('the oldest minute is not shown while the next page may have more jottings of it', () => {
  const at = (id: string, time: string) => ({ id, timestamp: `2026-03-12T${time}Z` }) as Jotting
  const messages = [at('a', '08:12:50'), at('b', '08:12:59'), at('c', '08:13:00'), at('d', '08:13:01')]
  const state = { ...manager.store.getState(), messages }
  const ids = (hasMore: boolean) => manager.shown({ ...state, hasMore }).map(({ id }) => id)
  expect([ids(true), ids(false)]).toEqual([
    ['c', 'd'],
    ['a', 'b', 'c', 'd'],
  ])
})
