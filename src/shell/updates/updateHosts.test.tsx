import { Capacitor } from '@capacitor/core'
import { act, fireEvent, render, screen } from '@testing-library/react'
import { Toaster } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { ApkUpdateHost } from './ApkUpdateHost'
import { ApkUpdateService } from './ApkUpdateService'
import { HotUpdateHost } from './HotUpdateHost'
import { HotUpdateService } from './HotUpdateService'

const OFFER = { version: '2.0.0', url: 'https://files.test/2.zip', checksum: 'c2', message: '【修复】闪退。' }

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(appLogger, 'error').mockImplementation(() => undefined)
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  let hasOffer = false
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.endsWith('/version.json')) return Response.json({ version: '1.0.0' })
    const answer = hasOffer ? Response.json(OFFER) : new Response(null, { status: 204 })
    hasOffer = true
    return answer
  })
})

afterEach(() => {
  vi.useRealTimers()
})

test('the start reports the last update; a manual check asks, shows the download and can be cancelled', async () => {
  keyValueStore.write('hotupdate_applied_version', '1.0.0')
  Object.assign(nativePlugins, {
    liveUpdate: {
      // The app also continues if this call fails.
      notifyAppReady: async () => Promise.reject(new Error('no plug-in')),
      current: async () => ({ bundle: { id: 'b1', version: '1.0.0' } }),
      addListener: async () => ({ remove: async () => undefined }),
      download: () => new Promise(() => undefined),
    },
  })
  render(
    <>
      <HotUpdateHost />
      <Toaster />
    </>,
  )
  expect(await screen.findByText('已更新到 v1.0.0')).toBeTruthy()
  await vi.waitFor(() => expect(HotUpdateService.isUpdating).toBe(false))

  await act(() => HotUpdateService.performManualCheck())
  expect(screen.getByRole('alertdialog', { name: '发现新版本' }).textContent).toContain('v2.0.0修复闪退稍后更新')
  fireEvent.keyDown(document.body, { key: 'Escape' })
  act(() => void runBackInterceptors())
  fireEvent.click(screen.getByText('立即更新'))
  expect(screen.getByRole('alertdialog', { name: '下载更新包...' })).toBeTruthy()
  fireEvent.click(screen.getByText('取消'))
  expect(screen.getByRole('alertdialog', { name: '已取消' })).toBeTruthy()
  fireEvent.click(screen.getByText('关闭'))
  expect(screen.queryByRole('alertdialog')).toBeNull()
})

test('the installed package is checked after four seconds, unless the host was unmounted by then', async () => {
  const check = vi.spyOn(ApkUpdateService, 'checkAndPrompt').mockResolvedValue(false)
  render(<ApkUpdateHost />).unmount()
  vi.advanceTimersByTime(5000)
  render(<ApkUpdateHost />)
  vi.advanceTimersByTime(3900)
  expect(check).not.toHaveBeenCalled()
  vi.advanceTimersByTime(200)
  expect(check).toHaveBeenCalledOnce()
})
