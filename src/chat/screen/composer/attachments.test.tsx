import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { registerChatCard } from '@/chat/cards/ChatCard'
import { useChatShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import { chatHistoryCache } from '@/chat/engine/history/chatHistoryCache'
import { useAssistantConversation } from '@/chat/engine/useAssistantConversation'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { compressImage } from '@/core/upload/media/compressImage'
import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { DrivePickerSheet } from '@/drive/sheets/DrivePickerSheet'
import { AiApi } from '@/services/AiApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { createTestServer } from '../../../../server/testServer'
import { ChatView } from '../ChatView'
// The chat loads these modules lazily. They are imported here, so that the first test doesn't time out on a busy
// machine.
import '../messages/ChatMessageList'
import { drivePicker } from './attach/drivePicker'
import './attach/PendingAttachmentStrip'

// Replaces the processing of pictures and videos, which works only in a real browser.
vi.mock('@/core/upload/media/compressImage')
vi.mock('@/core/upload/media/compressVideo')
vi.mock('@/core/upload/media/probeVideo', () => ({
  probeVideoFile: async () => ({ durationSec: 12, width: 640, height: 360 }),
}))
vi.mock('@/chat/engine/send/extractVideoFirstFrame', () => ({
  extractVideoFirstFrame: async () => ({ url: null, duration: 12, width: 640, height: 360 }),
}))

const AssistantChat = () => (
  <ChatView conversation={useAssistantConversation({ sessionId: 'chat' })} takesRequests showHeader={false} />
)

let server: ReturnType<typeof createTestServer>
let userId: string
/** Uploads wait until this promise resolves. */
let gate: Promise<void>

const whenAborted = (signal?: AbortSignal | null) =>
  new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))))

beforeEach(async () => {
  server = createTestServer()
  gate = Promise.resolve()
  appLogger.enableConsoleLog = false
  localStorage.clear()
  chatHistoryCache.clear()
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.includes('/upload/')) await Promise.race([gate, whenAborted(init.signal)])
    return server.fetch(url, init)
  })
  let urls = 0
  URL.createObjectURL = () => `blob:${urls++}`
  URL.revokeObjectURL = vi.fn()
  vi.mocked(compressImage).mockResolvedValue({
    blob: new Blob(['small'], { type: 'image/webp' }),
    width: 4,
    height: 3,
    mimeType: 'image/webp',
  })
  const { token, user } = await server.signIn()
  userId = user.id
  apiClient.setToken(token)
  render(<AssistantChat />)
  await screen.findByText(/有什么想和我聊聊/)
})

const photo = new File(['sea'], '海.jpg', { type: 'image/jpeg' })
const report = new File(['report'], '周报.pdf', { type: 'application/pdf' })
const film = new File(['film'], '旅行.mp4', { type: 'video/mp4' })

const pick = (...files: File[]) => fireEvent.change(screen.getByLabelText('选择文件'), { target: { files } })
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')
const write = (value: string) => fireEvent.change(field(), { target: { value } })
const sendButton = () => screen.getByTestId('chat-send-button')
const pressEnter = () => fireEvent.keyDown(field(), { key: 'Enter' })
const stored = () =>
  server
    .records('messages', userId)
    .filter(({ role }) => role === 'user')
    .map(({ type, content }) => [type, content].join(' ').trim())

test('a picture is sent before its text; meanwhile nothing else can be sent', async () => {
  let open!: () => void
  gate = new Promise((resolve) => {
    open = resolve
  })
  pick(photo)
  write('好看吗')
  fireEvent.click(sendButton())
  expect(sendButton()).toHaveProperty('title', '正在上传附件，请稍候')
  expect(sendButton()).toHaveProperty('disabled', true)
  open()
  await waitFor(() => expect(stored()).toEqual(['image', 'text 好看吗']))
  await waitFor(() => expect(screen.queryByAltText('待发送图片')).toBeNull())
  expect(field().value).toBe('')
  expect(await screen.findByAltText('消息图片')).toBeTruthy()
})

test('a picture can be removed during its upload; the text is then sent without it', async () => {
  gate = new Promise(() => undefined)
  pick(photo)
  write('好看吗')
  fireEvent.click(sendButton())
  fireEvent.click(await screen.findByTitle('移除图片'))
  await waitFor(() => expect(stored()).toEqual(['text 好看吗']))
  expect([field().value, screen.queryByAltText('待发送图片')]).toEqual(['', null])
})

test('after a failed attempt to send offline, text and picture are both in the composer again', async () => {
  server.fail({ path: '/', drop: true })
  pick(photo)
  write('好看吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(screen.getByText('好看吗', { selector: 'p' })).toBeTruthy())
  await waitFor(() => expect(field().value).toBe('好看吗'))
  expect(await screen.findByAltText('待发送图片')).toBeTruthy()
  expect(stored()).toEqual([])
})

test.each([
  ['once', 1],
  ['twice, and the user sends them again from the composer', 2],
])('picture and text are stored once, although the server’s response got lost %s', async (_, times) => {
  server.fail({ path: '/messages/image', applied: true, drop: true, times })
  server.fail({ path: '/messages/text', applied: true, drop: true, times: 1 })
  pick(photo)
  write('好看吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(field().value).toBe(''))
  if (times === 2) {
    await screen.findByTitle('发送消息')
    pressEnter()
  }
  await waitFor(() => expect(screen.queryByAltText('待发送图片')).toBeNull())
  expect(stored().sort()).toEqual(['image', 'text 好看吗'])
})

test('video, picture and document are shown in the list at once; the text is stored first', async () => {
  pick(film, photo, report)
  write('周末')
  fireEvent.click(sendButton())
  expect(field().value).toBe('')
  expect(await screen.findByText('周报.pdf')).toBeTruthy()
  await waitFor(() => expect(stored()).toEqual(['text 周末', 'video', 'file']))
  const [video] = server.records('messages', userId).filter(({ type }) => type === 'video') as unknown as [
    Record<string, string[]>,
  ]
  expect(video.mediaOrder).toEqual([...video.videoFileIds!, ...video.imageFileIds!])
})

test.each([
  ['a video', [film], 1],
  ['a video and a document', [film, report], 2],
])('%s that could not be uploaded returns to the composer', async (_, files, count) => {
  server.fail({ path: '/', drop: true })
  pick(...files)
  write('看看')
  fireEvent.click(sendButton())
  await waitFor(() => expect(screen.getAllByTitle('移除附件')).toHaveLength(count))
  await waitFor(() => expect(field().value).toBe('看看'))
  expect(screen.getAllByLabelText('发送失败').length).toBeGreaterThan(0)
})

test('pasted and dropped files are attached, except for copied text and files that are too large', async () => {
  const refused = vi.spyOn(earlyToast, 'error')
  const huge = new File(['x'], '全程.mov', { type: 'video/quicktime' })
  Object.defineProperty(huge, 'size', { value: 120 * 1024 * 1024 })
  const paste = (files: File[], html = '') =>
    fireEvent.paste(field(), { clipboardData: { files, getData: () => html } })
  // `fireEvent` returns true when the app leaves the paste to the browser.
  expect(paste([])).toBe(true)
  // Text copied from a document, which comes with a picture of it; then a picture copied from a web page.
  expect(paste([photo], '<style>p { margin: 0 }</style><p>第一季度</p>')).toBe(true)
  expect(paste([photo], '<img src="a.png">')).toBe(false)
  expect(paste([huge])).toBe(true)
  expect(refused).toHaveBeenCalledWith('「全程.mov」超过 100MB，无法发送')
  expect(paste([huge, photo])).toBe(false)
  const dock = field().closest<HTMLElement>('[data-chat-dock]')!
  dock.hidden = true
  expect(fireEvent.paste(document.body, { clipboardData: { files: [photo], getData: () => '' } })).toBe(true)
  dock.hidden = false
  fireEvent.drop(field(), { dataTransfer: { types: ['Files'], files: [report] } })
  expect(await screen.findAllByTitle(/^移除/)).toHaveLength(3)
  const folder = {
    isDirectory: true,
    name: '照片',
    createReader: () => ({ readEntries: (give: (all: []) => void) => give([]) }),
  }
  const item = (file: File | null, entry?: object) => ({
    kind: 'file',
    getAsFile: () => file,
    webkitGetAsEntry: () => entry,
  })
  fireEvent.drop(field(), { dataTransfer: { types: ['Files'], items: [item(null, folder), item(report)] } })
  await waitFor(() => expect(screen.getAllByTitle(/^移除/)).toHaveLength(5))
})

test('all attachments are sent with one question; the list keeps its order, and the skills stay selected', async () => {
  const asked = vi.spyOn(AiApi, 'chatStream')
  registerChatCard('directory', ({ card }) => <p>{String(card.name)}</p>)
  await apiClient.post('/drive/folders', { name: '照片' })
  const upload = new FormData()
  upload.append('file', new File(['old'], '旧账.xlsx'))
  await server.fetch('/api/upload/file', {
    method: 'POST',
    body: upload,
    headers: { Authorization: `Bearer ${apiClient.getToken()}` },
  })
  const openMenu = async (entry: string) => {
    fireEvent.click(screen.getByTestId('chat-attach-button'))
    fireEvent.click(await screen.findByRole('menuitem', { name: entry }))
  }
  pick(photo, report)
  const inFolder = Object.defineProperty(new File(['x'], 'a.txt'), 'webkitRelativePath', { value: '照片/a.txt' })
  fireEvent.change(screen.getByLabelText('选择文件夹'), { target: { files: [inFolder] } })
  drivePicker.Sheet = DrivePickerSheet
  await openMenu('网盘')
  fireEvent.click(await screen.findByRole('tab', { name: '文档' }))
  fireEvent.click(await screen.findByText('旧账.xlsx'))
  fireEvent.click(screen.getByText('确认(1)'))
  await openMenu('技能')
  fireEvent.click(await screen.findByText('公共 (12)'))
  fireEvent.click(screen.getByText('数据报告'))
  fireEvent.keyDown(screen.getByText('公共 (12)'), { key: 'Escape' })
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  // The sheet opens again at the tab that was open last, so this public skill is shown at once.
  await openMenu('技能')
  fireEvent.keyDown(await screen.findByText('演示文稿'), { key: 'Escape' })
  write('都看看')
  fireEvent.click(sendButton())
  // The list shows the text and all attachments at once, not one after the other as they are uploaded.
  const rows = () => [...document.querySelectorAll<HTMLElement>('[data-message-id]')].slice(1, 5)
  await screen.findByText('周报.pdf')
  const shown = rows()
  expect(shown.map(({ textContent }) => textContent)).toEqual([
    expect.stringContaining('都看看'),
    expect.any(String),
    expect.stringContaining('周报.pdf'),
    expect.stringContaining('照片'),
  ])
  await screen.findByText('照片 (2)')
  await waitFor(() => expect(asked).toHaveBeenCalledOnce())
  const [, , options] = asked.mock.calls[0]!
  expect(options).toMatchObject({
    imageFileIds: [expect.any(String)],
    fileIds: [expect.any(String), expect.any(String)],
    references: [{ filename: '旧账.xlsx' }],
    skillSlugs: ['data-report'],
    skipUserMessage: true,
  })
  expect(stored()).toEqual(['text 都看看', 'image', 'file', 'directory'])
  expect(rows()).toEqual(shown)
  expect(screen.getByLabelText('移除技能 数据报告')).toBeTruthy()
})

test('a failed question disappears when the same text is sent again; a text written meanwhile stays in the field', async () => {
  const said = vi.spyOn(earlyToast, 'error').mockClear()
  const mend = server.fail({ path: '/ai/chat/stream', drop: true, delay: 50 })
  write('爬山吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(said).toHaveBeenLastCalledWith('发送失败，内容已保留在输入框', expect.anything()))
  expect(field().value).toBe('爬山吗')
  write('明天爬山吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(field().value).toBe(''))
  write('带伞')
  await waitFor(() => expect(said).toHaveBeenLastCalledWith('发送失败，请重试', expect.anything()))
  expect(field().value).toBe('带伞')
  await waitFor(() => expect(screen.getAllByLabelText('发送失败')).toHaveLength(2))
  mend()
  pressEnter()
  await waitFor(() => expect(stored()).toEqual(['text 带伞']))
  const asked = () => screen.queryAllByText(/爬山吗/, { selector: 'p' }).map(({ textContent }) => textContent)
  expect(asked()).toEqual(['爬山吗', '明天爬山吗'])
  await waitFor(() => expect(screen.queryByRole('button', { name: '停止回复' })).toBeNull())
  write('爬山吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual(['text 带伞', 'text 爬山吗']))
  await waitFor(() => expect(asked()).toEqual(['明天爬山吗', '爬山吗']))
})

test.each([
  ['question', 'text', []],
  ['video with its question', 'video', [film]],
])('a %s that had reached the server after all is removed from the composer', async (_, type, files) => {
  const said = vi.spyOn(earlyToast, 'error').mockClear()
  const takenBack = vi.spyOn(earlyToast, 'dismiss')
  server.fail({ path: '/ai/chat/stream', drop: true, applied: true, times: 1 })
  if (files.length) pick(...files)
  write('听到了吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(said).toHaveBeenCalledWith('发送失败，内容已保留在输入框', expect.anything()))
  await waitFor(() => expect(stored()).toEqual([`${type} 听到了吗`]))
  await waitFor(() => expect([field().value, screen.queryAllByTitle('移除附件')]).toEqual(['', []]))
  expect(screen.queryByLabelText('发送失败')).toBeNull()
  expect(takenBack).toHaveBeenCalledWith(said.mock.lastCall![1]!.id)
  // The user asks the same again. This has to be sent as a second question.
  write('听到了吗')
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual([`${type} 听到了吗`, 'text 听到了吗']))
})

test('a question that had reached the server and was then deleted is a new one when it is sent again', async () => {
  server.fail({ path: '/ai/chat/stream', drop: true, applied: true, times: 1 })
  write('继续')
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual(['text 继续']))
  await waitFor(() => expect(field().value).toBe(''))
  const ids = server.records('messages', userId).map(({ id }) => id)
  for (const id of ids) await apiClient.delete(`/ai/messages/${id}`)
  act(() => void window.dispatchEvent(new CustomEvent('messages-deleted', { detail: { ids } })))
  write('继续')
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual(['text 继续']))
})

test('a question that had reached the server is stored once, even if it is sent again before the app knows', async () => {
  const said = vi.spyOn(earlyToast, 'error').mockClear()
  const mend = server.fail({ path: '/ai/chat-history', drop: true })
  server.fail({ path: '/ai/chat/stream', drop: true, applied: true, times: 1 })
  write('早上买了杯 9.9 的咖啡')
  fireEvent.click(sendButton())
  await waitFor(() => expect(said).toHaveBeenCalledWith('发送失败，内容已保留在输入框', expect.anything()))
  mend()
  fireEvent.click(sendButton())
  await waitFor(() => expect(screen.queryByLabelText('发送失败')).toBeNull())
  await waitFor(() => expect(screen.queryByRole('button', { name: '停止回复' })).toBeNull())
  expect(stored()).toEqual(['text 早上买了杯 9.9 的咖啡'])
  expect(screen.getAllByText('早上买了杯 9.9 的咖啡', { selector: 'p' })).toHaveLength(1)
})

test('a text that could not be stored before its file is stored with the question; both exist once', async () => {
  server.fail({ path: '/messages/text', status: 500 })
  pick(report)
  write('看看')
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual(['file', 'text 看看']))
})

test('when only the message fails, the uploaded file and folder are used again at the next attempt', async () => {
  const mend = ['/messages/file', '/messages/directory'].map((path) => server.fail({ path, status: 500 }))
  const inFolder = Object.defineProperty(new File(['x'], 'a.txt'), 'webkitRelativePath', { value: '合同/a.txt' })
  pick(report)
  fireEvent.change(screen.getByLabelText('选择文件夹'), { target: { files: [inFolder] } })
  fireEvent.click(sendButton())
  expect(await screen.findByTitle('移除文件夹')).toBeTruthy()
  mend.forEach((end) => end())
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual(['file', 'directory']))
  expect(await apiClient.get('/drive/folders')).toMatchObject({ folders: [{ name: '合同' }] })
  expect(server.records('media', userId)).toHaveLength(2)
})

test('a folder whose upload fails returns to the composer and leaves no folder in the drive', async () => {
  const said = vi.spyOn(toast, 'error')
  server.fail({ path: '/upload', status: 503 })
  const inFolder = Object.defineProperty(new File(['x'], 'a.txt'), 'webkitRelativePath', { value: '照片/a.txt' })
  fireEvent.change(screen.getByLabelText('选择文件夹'), { target: { files: [inFolder] } })
  fireEvent.click(sendButton())
  await waitFor(() => expect(said).toHaveBeenCalledWith('文件夹「照片」上传失败', expect.anything()))
  expect(await screen.findByTitle('移除文件夹')).toBeTruthy()
  expect(await apiClient.get('/drive/folders')).toMatchObject({ folders: [] })
})

test('a picture that the browser can’t display is sent as a file', async () => {
  pick(new File(['heic'], 'IMG_1.HEIC', { type: 'image/heic' }))
  fireEvent.error(await screen.findByAltText('待发送图片'))
  expect(await screen.findByTitle('移除附件')).toBeTruthy()
  fireEvent.click(sendButton())
  await waitFor(() => expect(stored()).toEqual(['file']))
})

test('of more than twenty files picked at once the first twenty stay', async () => {
  const said = vi.spyOn(earlyToast, 'error')
  act(() => void pick(...Array.from({ length: 25 }, (_, at) => new File(['x'], `${at}.txt`))))
  expect(said).toHaveBeenCalledWith('一次最多添加 20 个文件，多余的已忽略')
  expect(await screen.findAllByTitle('移除附件')).toHaveLength(20)
})

test('text and pictures shared from another app are added to the draft, and not sent automatically', async () => {
  write('看这个')
  const store = useChatShareImportStore.getState()
  act(() => {
    store.pushPendingImport([
      { id: 'share-1', type: 'image', url: 'blob:shared', file: photo, name: '海.jpg', size: 3 },
    ])
    store.pushPendingText(' 第一句 ')
    store.pushPendingText('第二句')
  })
  expect(await screen.findByAltText('待发送图片')).toBeTruthy()
  expect(field().value).toBe('看这个\n第一句\n第二句')
  expect([stored(), useChatShareImportStore.getState().pendingImport]).toEqual([[], null])
})
