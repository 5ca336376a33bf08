import { Capacitor } from '@capacitor/core'
import { act, render, renderHook, screen } from '@testing-library/react'
import type { DriveItem } from '@/services/driveApi'
import { driveSpace } from '../tabs/driveSpace'
import { useFileOpener } from './useFileOpener'

const apk = { id: '1', category: 'file', filename: '岚汐记.apk', size: 2048, url: '/a', mimeType: '' } as DriveItem

test.each([
  ['android', true],
  ['iphone', false],
])('on %s an installer package is installed, after asking: %s', async (platform, isAsked) => {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(platform)
  const { result } = renderHook(() => useFileOpener(driveSpace))
  await act(() => result.current.openFile(apk))
  render(result.current.fileSheets)
  expect(screen.queryByText('下载并安装') !== null).toBe(isAsked)
  vi.restoreAllMocks()
})
