import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { useChatShareImportStore, useNotesShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins, type ShareItem } from '@/core/platform/nativePlugins'
import { AppToaster } from '../AppToaster'
import { shareKind, useShareDraftsStore } from './shareDrafts'
import { ShareInbox } from './ShareInbox'

vi.mock('../startup/watchAppState', () => ({ onAppResume: () => () => undefined }))

let share: (event: { items: ShareItem[] }) => void
let waiting: ShareItem[]
let files: Record<string, Response>

let made = 0
/** A new file for each test, because the inbox ignores files that it has seen before in the same run. */
function sharedFile(name: string, mimeType = '', answer = new Response('content')): ShareItem {
  const uri = `/shared/${made++}`
  files[uri] = answer
  return { uri, name, mimeType, size: 7, platform: 'android' }
}

beforeEach(() => {
  waiting = []
  files = {}
  appLogger.enableConsoleLog = false
  window.history.replaceState(null, '', '/settings')
  useShareDraftsStore.setState({ drafts: [], destination: null })
  useChatShareImportStore.setState({ pendingImport: null })
  Object.assign(nativePlugins, {
    shareInbox: {
      getPendingShares: async () => ({ items: waiting }),
      addListener: async (_: string, listener: typeof share) => {
        share = listener
      },
    },
  })
  vi.stubGlobal('fetch', async (url: string) => files[new URL(url, 'http://app').pathname])
})

const openApp = (session: Partial<AuthContextValue> = { isAuthenticated: true, isLoading: false }) =>
  render(
    <AuthContext value={session as AuthContextValue}>
      <ShareInbox />
      <AppToaster />
    </AuthContext>,
  )
const namesOf = (items: { name: string }[] | null) => items?.map(({ name }) => name)

test('a file that the phone reports twice is offered once, and is imported into the chat', async () => {
  const photo = sharedFile('海边.jpg', 'image/jpeg')
  waiting = [photo]
  openApp()
  await screen.findByText('分享到')
  act(() => share({ items: [photo, sharedFile('周报.pdf', 'application/pdf')] }))
  fireEvent.click(screen.getByText('助理聊天'))
  await waitFor(() => expect(window.location.pathname).toBe('/'))
  const taken = useChatShareImportStore.getState().pendingImport
  expect(taken).toMatchObject([
    { type: 'image', name: '海边.jpg' },
    { type: 'file', name: '周报.pdf', url: '' },
  ])
  expect(useShareDraftsStore.getState()).toMatchObject({ drafts: [], destination: null })
})

test('if one file cannot be read, the others are still imported', async () => {
  const warn = vi.spyOn(toast, 'error')
  waiting = [sharedFile('走失.txt', '', new Response('', { status: 404 })), sharedFile('留下.txt')]
  openApp()
  fireEvent.click(await screen.findByText('助理聊天'))
  await waitFor(() => expect(namesOf(useChatShareImportStore.getState().pendingImport)).toEqual(['留下.txt']))
  expect(warn).toHaveBeenCalledWith('「走失.txt」导入失败，请重新分享')
})

test('files for the jottings wait until that page is open', async () => {
  waiting = [sharedFile('灵感.txt')]
  openApp()
  fireEvent.click(await screen.findByText('随记'))
  await waitFor(() => expect(window.location.href).toContain('/notes?seg=timeline'))
  expect(useNotesShareImportStore.getState().pendingImport).toBeNull()
  act(() => useNotesShareImportStore.getState().setImportReady())
  await waitFor(() => expect(namesOf(useNotesShareImportStore.getState().pendingImport)).toEqual(['灵感.txt']))
})

test('after a sign-out, shared files are discarded, and the login page only shows the reason', async () => {
  window.history.replaceState(null, '', '/login')
  waiting = [sharedFile('海边.jpg')]
  openApp({ isAuthenticated: false, isLoading: false, sessionStatus: 'first-run' })
  toast('上一位用户的日记已保存')
  await screen.findByText('请先登录岚汐记，再分享文件')
  expect(screen.queryByText('上一位用户的日记已保存')).toBeNull()
  expect(useShareDraftsStore.getState().drafts).toEqual([])
})

test('cancelling discards the files, but changing the page before the question appears does not', async () => {
  waiting = [sharedFile('海边.jpg')]
  const { rerender } = openApp({ isAuthenticated: false, isLoading: true })
  await waitFor(() => expect(useShareDraftsStore.getState().drafts).toHaveLength(1))
  act(() => window.history.pushState(null, '', '/elsewhere'))
  rerender(
    <AuthContext value={{ isAuthenticated: true, isLoading: false } as AuthContextValue}>
      <ShareInbox />
    </AuthContext>,
  )
  fireEvent.click(await screen.findByText('取消'))
  expect(useShareDraftsStore.getState().drafts).toEqual([])
})

test.each([
  ['语音.M4A', '', 'audio'],
  ['a.mp3', 'video/mp4', 'audio'],
  ['a', 'VIDEO/MP4', 'video'],
  ['照片.heic', '', 'image'],
  ['说明.txt', 'text/plain', 'file'],
])('%s of type "%s" is of the kind %s', (name, mimeType, kind) => {
  expect(shareKind({ name, mimeType })).toBe(kind)
})
