import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { clearAllData, db } from '@/localdata/db'
import { invalidateQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { DiariesApi, type DiaryPage } from '@/services/DiariesApi'
import { JottingsApi } from '@/services/JottingsApi'
import { NotesApi } from '@/services/NotesApi'
import { SyncEngine } from '@/sync/SyncEngine'
import { allMediaOf } from '../../../../server/media'
import { addMessage } from '../../../../server/messages'
import { createTestServer } from '../../../../server/testServer'
import { DIARIES } from '../list/diaryCaches'
import { diaryDrafts } from './diaryDrafts'
import type { DiaryWriter } from './DiaryWriter'
import { loadDiaryDay } from './loadDiaryDay'
import { countAbandonedDiaries, storeAbandonedDiaries } from './storeAbandonedDiaries'
import { writerOf } from './writerOf'

// The test environment can't draw pictures, so photos aren't shrunk.
vi.mock('@/services/uploads/shrinkPhoto', () => ({ shrinkPhoto: async (file: File) => ({ file }) }))

const server = createTestServer()
const requests = vi.fn((input: RequestInfo | URL, init?: RequestInit) => server.fetch(input, init))
const today = toLocalDateKey()
let userId: string
let phone = 13900000000
let closers: (() => void)[] = []

beforeAll(() => {
  appLogger.enableConsoleLog = false
})

beforeEach(async () => {
  localStorage.clear()
  vi.stubGlobal('fetch', requests)
  await clearAllData()
  await invalidateQueryCacheNamespace('diaries')
  await invalidateQueryCacheNamespace('diary-editor')
  const { token, user } = await server.signIn(String(phone++))
  userId = user.id
  apiClient.setToken(token)
  localStorage.setItem('userId', userId)
  requests.mockClear()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})

afterEach(() => {
  closers.forEach((close) => close())
  closers = []
  server.dispose()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const writes = () => requests.mock.calls.filter(([, init]) => init?.method && init.method !== 'GET')
const diaries = () => server.records<{ content: string; mood?: string; location?: string }>('diaries', userId)
/** Waits until the server has these diaries, in any order: two tabs may save at the same moment. */
const expectAtServer = (contents: string[]) =>
  vi.waitFor(
    () =>
      expect(
        diaries()
          .map(({ content }) => content)
          .sort(),
      ).toEqual([...contents].sort()),
    { interval: 5 },
  )
const setLink = (isUp: boolean) => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(isUp)
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(isUp)
}
const settle = (writer: DiaryWriter, phase = 'ready') =>
  vi.waitFor(() => expect(writer.state.getState().phase).toBe(phase), { interval: 5 })

async function open(editId?: string): Promise<DiaryWriter & { close: () => void }> {
  const writer = writerOf({ userId, date: today, editId, view: 'diary' })
  const close = writer.open()
  closers.push(() => {
    close()
    // Stops this writer from saving later, into the account of the next test: only a page in the phase `ready` saves.
    writer.state.setState({ phase: 'failed' })
  })
  await vi.waitFor(() => expect(writer.state.getState().phase).not.toBe('loading'), { interval: 5 })
  return Object.assign(writer, { close })
}

/** Lets time pass without typing, and waits until the save that this triggers is done. */
async function rest(writer: DiaryWriter, milliseconds = 3_000): Promise<void> {
  await vi.advanceTimersByTimeAsync(milliseconds)
  await vi.waitFor(() => expect(writer.state.getState().saveStatus).not.toBe('saving'), { interval: 5 })
}

test('a diary is created three seconds after the last keystroke, and later saves update it', async () => {
  const writer = await open()
  writer.change({ content: '江' })
  await rest(writer, 2_900)
  writer.change({ content: '江面' })
  await rest(writer, 2_900)
  expect(writes()).toEqual([])
  await rest(writer, 100)
  expect(writer.state.getState()).toMatchObject({ saveStatus: 'saved', diaryId: diaries()[0]!.id })
  await vi.advanceTimersByTimeAsync(2_000)
  expect(writer.state.getState().saveStatus).toBe('idle')
  writer.change({ content: '江面起雾', mood: '平静' })
  await rest(writer)
  expect(diaries()).toMatchObject([{ content: '江面起雾', mood: '平静' }])
  expect(writes().map(([, init]) => init!.method)).toEqual(['POST', 'PUT'])
})

test('opening a diary and leaving it sends nothing, even if its place has only coordinates', async () => {
  const { id } = await DiariesApi.create({ content: '海边\n', date: today, location: '31.2,121.4', time: null })
  requests.mockClear()
  const writer = await open(id)
  expect(await writer.leave()).toBe(true)
  writer.change({ mood: '开心' })
  await rest(writer)
  expect(diaries()).toMatchObject([{ content: '海边\n', location: '31.2,121.4', mood: '开心' }])
  expect(writes()).toHaveLength(1)
})

test('a diary whose page is left before a save is stored on the device and sent, and its next page continues it', async () => {
  const writer = await open()
  writer.change({ content: '写到一半' })
  writer.close()
  const again = await open()
  expect(again.state.getState().form.content).toBe('写到一半')
  again.change({ content: '写到一半，又接着写' })
  await rest(again)
  // The second sync sends what was written while the first one was running.
  void SyncEngine.sync().then(SyncEngine.sync)
  await expectAtServer(['写到一半，又接着写'])
})

test('a diary in a tab that was closed offline 200 ms after the last letter is restored and sent at the next start', async () => {
  setLink(false)
  const writer = await open()
  writer.change({ content: '写' })
  await vi.advanceTimersByTimeAsync(300)
  writer.change({ content: '刚写完就关掉' })
  await vi.advanceTimersByTimeAsync(200)
  window.dispatchEvent(new Event('pagehide'))
  vi.resetModules()
  const next = await import('./storeAbandonedDiaries')
  await next.storeAbandonedDiaries()
  expect(await db.diaries.toArray()).toMatchObject([{ content: '刚写完就关掉', date: new Date(today) }])
  await expectAtServer(['刚写完就关掉'])
})

test('a save without a response and what was written after it become one diary at the next start', async () => {
  const writer = await open()
  writer.change({ content: '看见一只狗' })
  server.fail({ path: '/diaries', method: 'POST', times: 1, applied: true, delay: 1e9 })
  void writer.save()
  writer.change({ content: '看见一只猫' })
  writer.close()
  await expectAtServer(['看见一只猫'])
})

test('when two tabs begin the diary of the same day, both texts are saved', async () => {
  const [one, other] = [await open(), await open()]
  one.takeFoundPlace('外滩')
  await vi.advanceTimersByTimeAsync(300)
  one.change({ content: '早上的雾' })
  other.change({ content: '晚上的灯' })
  await rest(one)
  other.close()
  one.close()
  await expectAtServer(['早上的雾', '晚上的灯'])
})

test('a page that was left blank in the morning does not pass its time and place on to the diary of the evening', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: new Date(`${today}T08:00`) })
  const morning = await open()
  morning.takeFoundPlace('公司')
  expect(morning.hasChanges).toBe(false)
  morning.close()
  vi.setSystemTime(new Date(`${today}T21:05`))
  const evening = await open()
  expect(evening.state.getState().form).toMatchObject({ time: '21:05', location: '' })
  vi.setSystemTime(new Date(`${today}T22:30`))
  evening.change({ content: '晚安' })
  expect(evening.state.getState().form.time).toBe('22:30')
})

test('unsaved changes are merged with what another device has changed in the diary', async () => {
  const { id } = await DiariesApi.create({ content: '早上\n\n中午', date: today, mood: '平静' })
  const writer = await open(id)
  writer.change({ content: '早上\n\n中午\n\n晚上', mood: '开心' })
  await apiClient.put(`/diaries/${id}`, { content: '早上下雨\n\n下午' })
  writer.close()
  await expectAtServer(['早上下雨\n\n下午\n\n晚上'])
  expect(diaries()).toMatchObject([{ mood: '开心' }])
})

test('returning to the page loads the changes of another device, and the next save keeps them', async () => {
  const { id } = await DiariesApi.create({ content: '早上', date: today })
  const writer = await open(id)
  await apiClient.put(`/diaries/${id}`, { content: '早上\n\n中午', mood: '开心' })
  writer.change({ content: '早上\n\n晚上' })
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(writer.state.getState().form.content).toBe('早上\n\n中午\n\n晚上'), { interval: 5 })
  await rest(writer)
  expect(diaries()).toMatchObject([{ content: '早上\n\n中午\n\n晚上', mood: '开心' }])
})

test('two devices that have the same diary open do not overwrite each other’s changes', async () => {
  const { id } = await DiariesApi.create({ content: '早上', date: today })
  const [mobile, laptop] = [await open(id), await open(id)]
  mobile.change({ content: '早上\n\n中午' })
  await rest(mobile)
  laptop.change({ content: '早上\n\n晚上' })
  await rest(laptop)
  expect(laptop.state.getState().form.content).toBe('早上\n\n中午\n\n晚上')
  expect(diaries()).toMatchObject([{ content: '早上\n\n中午\n\n晚上' }])
})

const insertPhoto = () =>
  allMediaOf(server.world).insert(userId, { type: 'image', mimeType: 'image/png', filename: 'a', size: 1 }).id

test('a photo that was added offline, uploaded since and then removed does not come back', async () => {
  const sentId = insertPhoto()
  const { id } = await DiariesApi.create({ content: '看海', date: today, imageIds: [sentId] })
  const writer = await open(id)
  const taken = { id: 'local_photo', url: 'blob:1' }
  const file = {
    id: taken.id,
    userId,
    fileName: 'a',
    type: 'image',
    storageType: 'database',
    size: 1,
    mimeType: 'image/png',
  } as const
  await db.fileCache.add({ ...file, cloudId: sentId, createdAt: new Date() })
  // The page was opened before the photo was uploaded, so it still knows the photo by its local id. The user has now
  // removed the photo.
  writer.state.setState(({ form }) => ({ saved: { ...form, images: [taken] }, form: { ...form, images: [] } }))
  await apiClient.put(`/diaries/${id}`, { mood: '开心' })
  writer.change({ content: '看海去' })
  await rest(writer)
  expect(server.records('diaries', userId)).toMatchObject([{ content: '看海去', mood: '开心', imageIds: [] }])
})

test('a diary that could not be loaded is not overwritten', async () => {
  const { id } = await DiariesApi.create({ content: '海边', date: today })
  await db.diaries.clear()
  server.fail({ path: '/diaries', times: 1, status: 500 })
  const writer = await open(id)
  expect(writer.state.getState().phase).toBe('failed')
  writer.change({ content: '新' })
  await rest(writer)
  expect(writes().filter(([, init]) => init!.method === 'PUT')).toEqual([])
  void writer.load()
  await settle(writer)
  expect(writer.state.getState().form.content).toBe('海边')
})

test('the response to a save never changes what was typed meanwhile', async () => {
  const writer = await open()
  writer.change({ content: '一' })
  server.fail({ path: '/diaries', times: 1, delay: 50 })
  const saving = writer.save()
  writer.change({ content: '一二' })
  vi.useRealTimers()
  expect(await saving).toBe(false)
  expect(writer.state.getState().form.content).toBe('一二')
  expect(await writer.leave()).toBe(true)
  expect(diaries()).toMatchObject([{ content: '一二' }])
})

test('if another device deletes a diary while it is being edited, the text is saved as a new diary', async () => {
  const { id } = await DiariesApi.create({ content: '海边', date: today })
  const writer = await open(id)
  await apiClient.delete(`/diaries/${id}`)
  writer.change({ content: '海边，傍晚' })
  await rest(writer)
  expect(writer.state.getState()).toMatchObject({ saveStatus: 'saved', hasSyncError: false })
  expect((await DiariesApi.getPage(1, 5)).data.map(({ content }) => content)).toEqual(['海边，傍晚'])
})

test.each([
  ['a diary that is then deleted here stays deleted', true, []],
  ['a diary that is then deleted on another device is created again, once', false, ['海边，傍晚']],
])('when the page is left during a save: %s', async (_, isHere, contents) => {
  const { id } = await DiariesApi.create({ content: '海边', date: today })
  const writer = await open(id)
  writer.change({ content: '海边，傍晚' })
  server.fail({ path: '/diaries', method: 'PUT', delay: 5_000 })
  const saving = writer.save()
  await vi.waitFor(() => expect(writes().at(-1)?.[1]?.method).toBe('PUT'), { interval: 5 })
  writer.close()
  await (isHere ? DiariesApi.delete(id) : apiClient.delete(`/diaries/${id}`))
  await vi.advanceTimersByTimeAsync(5_000)
  await saving
  await storeAbandonedDiaries()
  await SyncEngine.sync()
  const living = async () => (await apiClient.get<DiaryPage>('/diaries')).data.map(({ content }) => content)
  await vi.waitFor(async () => expect(await living()).toEqual(contents), { interval: 5 })
})

test('a diary that is deleted before the response to its creation has arrived is not on the next page of its day', async () => {
  const writer = await open()
  writer.change({ content: '海边' })
  requests.mockImplementationOnce((...request) => server.fetch(...request).then(() => new Promise(() => undefined)))
  void writer.save()
  await vi.waitFor(() => expect(diaries()).toHaveLength(1), { interval: 5 })
  writer.close()
  await vi.waitFor(async () => expect(await db.diaries.count()).toBe(1), { interval: 5 })
  server.fail({ path: '/diaries', method: 'POST', times: 9, status: 503 })
  await DiariesApi.delete((await db.diaries.toArray())[0]!.id)
  expect((await open()).state.getState().form.content).toBe('')
})

test('on a slow connection all screens show the last text of a diary whose page was left, and it counts as unsaved', async () => {
  const { id } = await DiariesApi.create({ content: '海边', date: today })
  const writer = await open(id)
  writer.change({ content: '海边，傍晚' })
  server.fail({ path: '/diaries', method: 'PUT', delay: 5_000 })
  void writer.save()
  await vi.waitFor(() => expect(writes().at(-1)?.[1]?.method).toBe('PUT'), { interval: 5 })
  writer.close()
  expect((await DIARIES.fetchPage(1, 5)).items.map(({ content }) => content)).toEqual(['海边，傍晚'])
  expect(await countAbandonedDiaries()).toBe(1)
})

test('after a refused save the text is kept, and the error is shown until a save succeeds', async () => {
  const writer = await open()
  writer.change({ content: '写完了' })
  server.fail({ path: '/diaries', times: 1, status: 400 })
  expect(await writer.leave()).toBe(false)
  expect(writer.state.getState()).toMatchObject({ saveStatus: 'error', hasSyncError: true })
  expect(await writer.save()).toBe(true)
  expect(writer.state.getState().hasSyncError).toBe(false)
})

test('when the server never responds, the user can write and leave the page, and the diary is created only once', async () => {
  server.fail({ path: '/notes', delay: 1e9 })
  const opening = open()
  await vi.advanceTimersByTimeAsync(8_000)
  const writer = await opening
  // The server creates the diary, but the response is lost.
  const answered = requests.getMockImplementation()!
  requests.mockImplementation((...request) => answered(...request).then(() => new Promise<never>(() => undefined)))
  writer.change({ content: '江面起雾' })
  const leaving = writer.leave()
  await vi.advanceTimersByTimeAsync(4_000)
  expect(await leaving).toBe(true)
  writer.close()
  await vi.advanceTimersByTimeAsync(11_000)
  await vi.waitFor(async () => expect(await db.diaries.toArray()).toMatchObject([{ content: '江面起雾' }]), {
    interval: 5,
  })
  requests.mockImplementation(answered)
  await expectAtServer(['江面起雾'])
})

test('if a day has two diaries, the page of the day continues its own one, even if the other was edited last', async () => {
  const older = await DiariesApi.create({ content: '早上', date: today })
  await vi.advanceTimersByTimeAsync(1_000)
  await DiariesApi.create({ content: '晚上', date: today })
  const edited = await open(older.id)
  edited.change({ content: '早上起雾' })
  edited.close()
  expect((await open()).state.getState().form.content).toBe('晚上')
})

test('a removed photo stays removed, and a photo that another device adds meanwhile is kept', async () => {
  const [first, second, theirs] = [insertPhoto(), insertPhoto(), insertPhoto()]
  const { id } = await DiariesApi.create({ content: '海边', date: today, imageIds: [first, second] })
  const writer = await open(id)
  await vi.advanceTimersByTimeAsync(1_000)
  await DiariesApi.update(id, { imageIds: [first, second, theirs] }, { serverOnly: true })
  writer.change({ images: writer.state.getState().form.images.slice(1) })
  await rest(writer)
  expect(diaries()).toMatchObject([{ imageIds: [second, theirs] }])
})

test('a diary that is being moved to another day is no longer on the page of its old day', async () => {
  const writer = await open()
  writer.change({ content: '其实是昨天' })
  await rest(writer)
  server.fail({ path: '/diaries', method: 'PUT', times: 1, delay: 1_000 })
  writer.change({ date: '2026-03-11' })
  void writer.save()
  writer.close()
  expect((await open()).state.getState()).toMatchObject({ diaryId: '', form: { content: '' } })
  await rest(writer)
})

test.each([
  ['disappears from a new diary', ''],
  ['stays in a saved diary', '海'],
])('when a jotting is deleted on another device, its photo %s', async (_, content) => {
  const form = new FormData()
  form.append('file', new File(['sea'], 'sea.png', { type: 'image/png' }))
  const { id } = await apiClient.post<{ id: string }>('/upload/image', form)
  const note = await NotesApi.createNote({ content: '', hasImage: true, imageFileIds: [id], date: today })
  const writer = await open()
  const photos = () => writer.state.getState().form.images.map((photo) => photo.id)
  expect(photos()).toEqual([id])
  writer.change({ content })
  await rest(writer)
  await apiClient.delete(`/messages/${note.id}`)
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(writer.state.getState().notes).toEqual([]), { interval: 5 })
  expect(photos()).toEqual(content ? [id] : [])
})

test('an edited jotting that is not sent yet keeps its new text when the user returns to its day or opens it again', async () => {
  const { id } = await NotesApi.createNote({ content: '午饭吃面', date: today })
  await JottingsApi.getRecent()
  const writer = await open()
  const read = ({ state }: DiaryWriter) => state.getState().notes.map(({ content }) => content)
  const stop = server.fail({ path: '/messages', drop: true })
  await JottingsApi.updateContent(id, '午饭吃面，加辣')
  writer.changeNote(id, { content: '午饭吃面，加辣' })
  stop()
  const { notes } = writer.state.getState()
  window.dispatchEvent(new Event('focus'))
  await vi.waitFor(() => expect(writer.state.getState().notes).not.toBe(notes), { interval: 5 })
  expect(read(writer)).toEqual(['午饭吃面，加辣'])
  expect((await loadDiaryDay(today)).notes).toMatchObject([{ content: '午饭吃面，加辣' }])
})

test('a photo whose jotting was deleted after the page was left is not on the next page of the day', async () => {
  const writer = await open()
  writer.followNotes([{ id: 'jotted', type: 'image', imageFileIds: [insertPhoto()] }])
  writer.close()
  await rest(writer)
  expect((await open()).state.getState().form.images).toEqual([])
})

test('a recording in the private space is not among the jottings of its day', async () => {
  const file = { type: 'audio', filename: '录音.wav', mimeType: 'audio/wav', size: 1, privacy: true }
  const { id: audioFileId } = allMediaOf(server.world).insert(userId, file)
  const jotting = { source: 'daily_note', type: 'voice', content: '下周要去做手术' }
  addMessage(server.world, userId, { ...jotting, audioFileId })
  addMessage(server.world, userId, { ...jotting, type: 'text', content: '江上起雾了' })
  expect((await loadDiaryDay(today)).notes.map(({ content }) => content)).toEqual(['江上起雾了'])
})

test('the assistant writes a diary from the jottings of the day, and text that was typed meanwhile is kept below it', async () => {
  const { id } = await apiClient.post<{ id: string }>('/messages/text', { content: '江边散步', source: 'daily_note' })
  const writer = await open()
  writer.setView('notes')
  const organising = writer.organise()
  writer.change({ content: '回家了' })
  vi.useRealTimers()
  await organising
  const { form, view, saved } = writer.state.getState()
  expect([form.content, saved.content, view]).toEqual(['江边散步。\n\n回家了', '江边散步。', 'diary'])
  expect(form).toMatchObject({ mood: '', tags: ['散步'] })
  expect(diaries()).toMatchObject([{ sourceRefs: [{ anchor: '江边散步', ids: [id] }] }])
})

test('when the response with the assistant’s diary is lost, writing continues that diary and does not create a second one', async () => {
  await apiClient.post('/messages/text', { content: '江边散步', source: 'daily_note' })
  const writer = await open()
  writer.setView('notes')
  server.fail({ path: '/notes', method: 'POST', drop: true, applied: true, times: 1 })
  vi.useRealTimers()
  await writer.organise()
  writer.setView('diary')
  writer.change({ content: `${writer.state.getState().form.content}回家了` })
  await writer.save()
  expect(diaries()).toMatchObject([{ content: '江边散步。回家了' }])
})

/** The server writes the day's diary at once, but its response only arrives when the returned function is called. */
const organiseLate = () => {
  let arrive = () => undefined as void
  const isArriving = new Promise<void>((resolve) => (arrive = resolve))
  requests.mockImplementationOnce(async (...request) => {
    const answer = await server.fetch(...request)
    await isArriving
    return answer
  })
  return () => arrive()
}

test.each([
  'stays',
  'is left',
  'is left and opened again',
  'has a diary already',
  'has a diary already, is left and opened again',
])(
  'text that is typed while the assistant writes the diary of the day is added to that diary; the page %s',
  async (page) => {
    const hasDiary = page.startsWith('has a diary')
    if (hasDiary) await DiariesApi.create({ content: '早上好', date: today })
    await apiClient.post('/messages/text', { content: '江边散步', source: 'daily_note' })
    const writer = await open()
    const arrive = organiseLate()
    const organising = writer.organise()
    writer.change({ content: `${writer.state.getState().form.content}\n\n回家了`.trim() })
    // The page also saves when the app goes to the background while the assistant is writing.
    await writer.save()
    if (page.includes('is left')) writer.close()
    const next = page.endsWith('again') ? await open() : writer
    expect(next.state.getState().form.content).toContain('回家了')
    const photo = insertPhoto()
    writer.followNotes([{ id: 'jotted', type: 'image', imageFileIds: [photo] }])
    arrive()
    await organising
    await rest(next)
    const content = expect.stringMatching(/江边散步。\n\n回家了$/)
    await vi.waitFor(() => expect(diaries()).toMatchObject([{ content, imageIds: [photo] }]))
    if (page !== 'is left') expect(next.state.getState().form.content).toBe(diaries()[0]!.content)
  },
)

test('text that waits for the assistant’s diary after the page was left counts as unsaved, and nothing of it stays after a sign-out', async () => {
  await apiClient.post('/messages/text', { content: '江边散步', source: 'daily_note' })
  const writer = await open()
  const arrive = organiseLate()
  const organising = writer.organise()
  writer.change({ content: '回家了' })
  writer.close()
  expect(await countAbandonedDiaries()).toBe(1)
  localStorage.removeItem('userId')
  diaryDrafts.clear(userId)
  arrive()
  await organising
  await rest(writer)
  expect(JSON.stringify(localStorage)).not.toContain('回家了')
  expect(await db.queryCache.filter(({ payload }) => JSON.stringify(payload).includes('江边散步')).count()).toBe(0)
})

const pictures = (...names: string[]) => names.map((name) => new File([name], `${name}.png`, { type: 'image/png' }))

test('a page that is left while a photo and the text are still being sent loses neither of them', async () => {
  const writer = await open()
  writer.change({ content: '看海' })
  server.fail({ path: '/diaries', method: 'POST', times: 1, applied: true, delay: 5_000 })
  void writer.save()
  writer.addPhotos(pictures('a'))
  await vi.waitFor(() => expect(writer.state.getState().form.images).toHaveLength(1), { interval: 5 })
  server.fail({ path: '/upload', times: 1, delay: 5_000 })
  writer.addPhotos(pictures('b'))
  await vi.waitFor(() => expect(JSON.stringify(localStorage)).toContain('local_'), { interval: 5 })
  writer.close()
  const photos = [{ url: expect.stringContaining('/media/') }, { id: expect.stringContaining('local_') }]
  await vi.waitFor(async () => expect(await db.diaries.toArray()).toMatchObject([{ images: photos }]), { interval: 5 })
  await vi.advanceTimersByTimeAsync(5_000)
  await SyncEngine.sync()
  await SyncEngine.sync()
  expect(diaries()).toMatchObject([{ content: '看海', imageIds: [expect.any(String), expect.any(String)] }])
})

test('photos that are still uploading when the page is left and the app is closed are added to their diary once', async () => {
  const { id } = await DiariesApi.create({ content: '看海', date: today })
  const writer = await open(id)
  // The app is closed before the response arrives.
  server.fail({ path: '/upload', times: 1, delay: 1e9 })
  writer.addPhotos(pictures('a', 'b'))
  await vi.waitFor(() => expect(JSON.stringify(localStorage).match(/local_/g)).toHaveLength(2))
  writer.close()
  await storeAbandonedDiaries()
  await SyncEngine.sync()
  const both = [expect.any(String), expect.any(String)]
  await vi.waitFor(() => expect(diaries()).toMatchObject([{ content: '看海', imageIds: both }]))
})

test('a photo is uploaded later if the session has expired', async () => {
  const { id } = await DiariesApi.create({ content: '看海', date: today })
  const writer = await open(id)
  server.fail({ path: '/upload', times: 1, status: 401 })
  writer.addPhotos(pictures('a'))
  await vi.waitFor(() => expect(writer.state.getState().form.images).toMatchObject([{ id: expect.any(String) }]))
  writer.close()
  await vi.waitFor(async () => {
    await SyncEngine.sync()
    expect(diaries()).toMatchObject([{ imageIds: [expect.any(String)] }])
  })
})

test('a photo that is uploaded while the jottings are shown is kept when the page is left from there', async () => {
  const writer = await open()
  writer.addPhotos(pictures('a'))
  writer.setView('notes')
  await vi.waitFor(() => expect(writer.state.getState().uploading).toBe(0))
  const [photo] = writer.state.getState().form.images
  writer.close()
  expect((await open()).state.getState().form.images).toMatchObject([{ id: photo!.id }])
})

test.each(['diary', 'notes'] as const)(
  'speech that is transcribed late is added, whether the page was left or shows the %s',
  async (view) => {
    const writer = await open()
    writer.change({ content: '早上起雾。' })
    await writer.save()
    writer.setView(view)
    if (view === 'diary') writer.close()
    writer.addLateText((now) => `${now}中午放晴。`)
    if (view === 'notes') writer.close()
    await expectAtServer(['早上起雾。中午放晴。'])
  },
)

test('speech that is transcribed after the diary was opened again is added to the text of the new page', async () => {
  const writer = await open()
  writer.change({ content: '早上起雾' })
  writer.close()
  const next = await open()
  next.change({ content: '早上起雾，很凉' })
  writer.addLateText((now) => `${now}\n\n中午放晴`)
  expect(next.state.getState().form.content).toBe('早上起雾，很凉\n\n中午放晴')
  next.close()
  await expectAtServer(['早上起雾，很凉\n\n中午放晴'])
})
