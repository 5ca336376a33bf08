import { Capacitor } from '@capacitor/core'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { setClipboardPasteEnabled } from '@/core/device/clipboardPaste'
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { ComposerContext } from '../ComposerContext'
import { ClipboardOffer } from './ClipboardOffer'
import { ScreenshotHint } from './ScreenshotHint'
import { checkForRecentScreenshot, ensureScreenshotHintSince, useScreenshotHintStore } from './screenshotInbox'

const addPicked = vi.fn()

function Composer() {
  const [text, setText] = useState('')
  const attachments = { addPicked } as unknown as ChatAttachments
  return (
    <ComposerContext
      value={{ text, setText, attachments, isBusy: false, isTranscribing: false, focus: () => undefined }}
    >
      <ClipboardOffer />
      <ScreenshotHint />
      <input value={text} onChange={({ target }) => setText(target.value)} />
    </ComposerContext>
  )
}

beforeEach(() => {
  appLogger.enableConsoleLog = false
  localStorage.clear()
})
afterEach(() => vi.restoreAllMocks())

test('the clipboard is read only if the setting is on, at most every two minutes, and a text is offered once', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  let permission = 'prompt'
  const clipboard = { readText: vi.fn(async () => ' ABC ') }
  vi.spyOn(document, 'hasFocus').mockReturnValue(true)
  vi.stubGlobal('navigator', { clipboard, permissions: { query: async () => ({ state: permission }) } })
  render(<Composer />)
  const comeBack = async (minutes: number) => {
    await act(() => vi.advanceTimersByTimeAsync(minutes * 60_000))
    await act(async () => void window.dispatchEvent(new Event('focus')))
    await act(() => vi.advanceTimersByTimeAsync(10))
  }
  await comeBack(0)
  act(() => setClipboardPasteEnabled(true))
  await comeBack(0)
  // Reading the clipboard would have opened the browser's permission prompt.
  expect(clipboard.readText).not.toHaveBeenCalled()

  permission = 'granted'
  await comeBack(3)
  const offer = () => screen.queryByTestId('clipboard-paste-suggestion')
  expect(offer()?.textContent).toContain('ABC')
  await comeBack(0)
  await comeBack(3)
  expect(offer()?.textContent).toContain('ABC')
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '写' } })
  expect(offer()).toBeNull()
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '' } })

  clipboard.readText.mockResolvedValue('新的')
  await comeBack(1)
  expect([clipboard.readText.mock.calls.length, offer()]).toEqual([2, null])
  await comeBack(2)
  fireEvent.click(screen.getByText('粘贴'))
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('新的')
  expect(localStorage.getItem('velmorine:clipboard-paste:handled')).not.toContain('新的')
})

test('a new screenshot is offered once, and the permission is requested once', async () => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(true)
  vi.spyOn(Capacitor, 'convertFileSrc').mockImplementation((path) => path)
  vi.stubGlobal('fetch', async () => new Response(new Blob(['png'])))
  const item = { uri: 'file:///shot', takenAtMs: 2000 }
  const screenshotInbox = {
    checkPermission: async () => ({ status: 'prompt' }),
    requestPermission: vi.fn(async () => ({ status: 'denied' })),
    getLatestScreenshot: vi.fn(async () => ({ item })),
  }
  Object.assign(nativePlugins, { screenshotInbox })
  ensureScreenshotHintSince(1999.5)
  render(<Composer />)
  await act(checkForRecentScreenshot)
  await act(checkForRecentScreenshot)
  expect([screenshotInbox.requestPermission.mock.calls.length, useScreenshotHintStore.getState().item]).toEqual([
    1,
    null,
  ])

  screenshotInbox.checkPermission = async () => ({ status: 'granted' })
  await act(checkForRecentScreenshot)
  expect(screenshotInbox.getLatestScreenshot).toHaveBeenLastCalledWith({ sinceMs: 1999 })
  fireEvent.click(screen.getByTestId('screenshot-hint-use'))
  await waitFor(() => expect(addPicked).toHaveBeenCalledOnce())
  expect(addPicked.mock.calls[0]![0][0]).toMatchObject({ name: 'screenshot-2000.png', type: 'image/png' })
  await act(checkForRecentScreenshot)
  expect(screen.queryByTestId('screenshot-hint')).toBeNull()
})
