/*
 * Runs the chat record pages and the file preview against a test server, from the upload to the
 * text on screen. Before each test a fresh server is created, signed in to and driven by a timer.
 * The tests cover the import on the server, the fallback to parsing on the device, failures, the
 * list and detail pages, and a record that vanishes while it is open.
 */
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { wechatRecordsApi } from '@/services/wechatRecordsApi'
import { packRecord } from '../../../server/chatRecords/recordScene'
import { createTestServer } from '../../../server/testServer'
import { WechatRecordDetailPage } from './page/WechatRecordDetailPage'
import { WechatRecordsPage } from './page/WechatRecordsPage'
import { WechatRecordPreviewBridge } from './WechatRecordPreviewBridge'

const NAME = '聊天记录_1.zip'
/**
 * The nickname differs from the sender `lin wan` in case and spaces on purpose. Both normalize to
 * `lin wan`, so these messages must count as the user's own.
 */
const account = { user: { id: 'a', username: 'x', wechatNickname: ' Lin  Wan ' } } as AuthContextValue

const scrollIntoView = vi.fn()
let server: ReturnType<typeof createTestServer>
let clock: ReturnType<typeof setInterval>

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  await signInTo(server)
  // Server work such as the import needs these ticks to go on while a test waits for text to
  // appear.
  clock = setInterval(() => server.tick(), 20)
  scrollIntoView.mockClear()
  // Counts the jumps to a search result. The mock is shared by all tests, so its calls are cleared
  // before each.
  Element.prototype.scrollIntoView = scrollIntoView
  // Vitest runs a function returned from `beforeEach` after the test, which stops the timer of
  // that test's server.
  return () => clearInterval(clock)
})

async function upload(blob: Blob): Promise<string> {
  const body = new FormData()
  body.append('file', new File([blob], NAME))
  return (await apiClient.post<{ id: string }>('/upload/file', body)).id
}

const record = async (count?: number) => new Blob([await packRecord('lin wan', count)])
const show = (blob: Blob, fileId?: string) =>
  render(
    <AuthContext value={account}>
      <WechatRecordPreviewBridge blob={blob} filename={NAME} fileId={fileId} />
    </AuthContext>,
  )
const ownMessages = () => document.querySelectorAll('[data-own]').length

test('the server imports a conversation once; a search jumps to a message, and clearing it returns to the newest', async () => {
  const blob = await record(130)
  const fileId = await upload(blob)
  const { unmount } = show(blob, fileId)
  screen.getByText('正在整理聊天记录…')
  await screen.findByText('第 130 条，今天风小')
  expect(ownMessages()).toBeGreaterThan(5)
  // A page has 40 messages, so loading older ones once makes 80.
  expect(document.querySelectorAll('article')).toHaveLength(40)
  fireEvent.click(screen.getByRole('button', { name: '加载更早的消息' }))
  await waitFor(() => expect(document.querySelectorAll('article')).toHaveLength(80))

  const asked = vi.spyOn(wechatRecordsApi, 'searchMessages')
  const field = screen.getByRole('textbox', { name: '搜索聊天记录内的消息' })
  // These changes follow each other without a pause, so each restarts the debounce and only the
  // last text, 第 120 条, is sent.
  for (const value of ['第', '第 1', '第 12 条']) fireEvent.change(field, { target: { value } })
  fireEvent.change(field, { target: { value: '第 120 条' } })
  fireEvent.click(await screen.findByRole('button', { name: /第 120 条/ }))
  await waitFor(() => expect(document.querySelector('[aria-current]')?.textContent).toContain('第 120 条'))
  expect(asked).toHaveBeenCalledTimes(1)
  // The jump replaces the 80 messages by one page instead of adding to them.
  expect(document.querySelectorAll('article')).toHaveLength(40)
  fireEvent.click(screen.getByRole('button', { name: '加载更早的消息' }))
  await waitFor(() => expect(document.querySelectorAll('article')).toHaveLength(80))
  // Loading older messages keeps the search result marked but must not scroll to it a second time.
  expect(scrollIntoView).toHaveBeenCalledTimes(1)
  // Message 130 lies after the page that ends with 120, so it can only reappear through a reload.
  fireEvent.click(screen.getByRole('button', { name: '清空搜索' }))
  await screen.findByText('第 130 条，今天风小')
  unmount()
  show(blob, fileId)
  await screen.findByText('第 130 条，今天风小')
  // The same file was opened twice, yet there is one record.
  expect((await wechatRecordsApi.listRecords({ limit: 20 })).items).toHaveLength(1)
})

test('a private conversation is parsed on the device, without any request', async () => {
  // The import is a POST request, so this spy would notice it.
  const asked = vi.spyOn(apiClient, 'post')
  // Without a file id there is nothing the server could import, and the archive is read locally.
  show(await record())
  await screen.findByText('楼下的桃花开了，你看')
  screen.getByText('无法整理该文件，已按原文件预览')
  screen.getByText('2024年3月5日 09:07 – 2024年3月5日 18:30')
  await screen.findByText('文件过大或已损坏，请下载后查看')
  screen.getByText('「图片」未包含在此文件中')
  expect(ownMessages()).toBe(3)
  expect(asked).not.toHaveBeenCalled()
})

test('a file that the server cannot parse is shown as a plain archive, with the reason', async () => {
  const empty = new Blob(['no archive'])
  // Uploaded, so that the server tries first. Its failure and reason are shown, then the device
  // finds no conversation either and lists the archive.
  show(empty, await upload(empty))
  await screen.findByText('整理失败，已按原文件预览')
  screen.getByText('来源文件损坏、已加密或解压后过大')
  await screen.findByText('该文件不含聊天文本，已按普通压缩包展示')
})

test('an import whose response was lost is not reported as failed', async () => {
  const blob = await record()
  const fileId = await upload(blob)
  // The client gets no answer and can't tell whether the import went through, so the text must
  // leave that open.
  server.fail({ path: '/wechat-records/import', method: 'POST', drop: true, applied: true })
  show(blob, fileId)
  await screen.findByText('没有等到服务器的答复，可能已经完成，请稍后查看')
  expect(screen.queryByText(/整理失败/)).toBeNull()
})

test('the list says that a record is still being imported, and then shows its number of messages', async () => {
  const { id } = await wechatRecordsApi.importRecords([await upload(await record())])
  // Waits for the real import, so that the later listing has the final numbers.
  await waitFor(async () => expect((await wechatRecordsApi.getRecord(id)).status).toBe('ready'))
  const { items } = await wechatRecordsApi.listRecords({ limit: 20 })
  const unfinished = { ...items[0]!, status: 'processing' as const, messageCount: 0, mediaCount: 0 }
  // Only the page's first request gets the unfinished record. Later ones reach the server again
  // and return the finished one.
  vi.spyOn(wechatRecordsApi, 'listRecords').mockResolvedValueOnce({ items: [unfinished], nextCursor: null })
  render(<WechatRecordsPage />)
  await screen.findByText('正在整理聊天记录…')
  // The page has to ask again by itself, which can take longer than the default wait of one
  // second.
  await screen.findByText('12 条消息 · 5 个媒体', undefined, { timeout: 10_000 })
})

test('the pages search and show records, and explain when there is none', async () => {
  const { id } = await wechatRecordsApi.importRecords([await upload(await record())])
  await waitFor(async () => expect((await wechatRecordsApi.getRecord(id)).status).toBe('ready'))
  const list = render(<WechatRecordsPage />)
  await screen.findByRole('button', { name: '打开聊天记录 我们一家' })
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: '牙医' } })
  await screen.findByText('没有匹配的记录')
  list.unmount()

  for (const [address, text] of [
    ['', '缺少记录 id'],
    ['?id=somebody-elses', '聊天记录不存在，可能已被删除'],
    [`?id=${id}`, '12 条消息 · 5 个媒体 · 1 个来源文件'],
  ]) {
    // The address has to be set before rendering, as the page takes the record id from it.
    window.history.replaceState(null, '', `/wechat-records/detail${address}`)
    const page = render(
      <AuthContext value={account}>
        <WechatRecordDetailPage />
      </AuthContext>,
    )
    await screen.findByText(text!)
    // Removes the page, so the next round can't find text left over from this one.
    page.unmount()
  }
})

test('an open record disappears when the user returns after another device has made its file private', async () => {
  const fileId = await upload(await record())
  const { id } = await wechatRecordsApi.importRecords([fileId])
  await waitFor(async () => expect((await wechatRecordsApi.getRecord(id)).status).toBe('ready'))
  window.history.replaceState(null, '', `/wechat-records/detail?id=${id}`)
  render(
    <AuthContext value={account}>
      <WechatRecordDetailPage />
    </AuthContext>,
  )
  await screen.findByText('楼下的桃花开了，你看')
  // Sent directly to the server, as another device would do it. The open page learns nothing of it
  // until the focus event below.
  await apiClient.post(`/privacy/vault/files/${fileId}/toggle`, { privacy: true })
  fireEvent.focus(window)
  await screen.findByText('聊天记录不存在，可能已被删除')
  // Checked after the notice has appeared, when the messages must be gone.
  expect(screen.queryByText('楼下的桃花开了，你看')).toBeNull()
})
