import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { ApkUpdateService } from '@/shell/updates/ApkUpdateService'
import { HotUpdateService } from '@/shell/updates/HotUpdateService'
import { ProfileMoreSettingsPage } from './ProfileMoreSettingsPage'

vi.mock('@/core/platform/platform', async (load) => ({ ...(await load<object>()), isNativeApp: () => true }))

test('the update check says "up to date" only if there is no update and the check has not failed', async () => {
  const pages = vi.spyOn(HotUpdateService, 'performManualCheck').mockResolvedValueOnce(true).mockResolvedValue(false)
  const app = vi.spyOn(ApkUpdateService, 'checkAndPrompt').mockResolvedValue(false)
  const success = vi.spyOn(toast, 'success')
  const error = vi.spyOn(toast, 'error')
  render(<ProfileMoreSettingsPage />)
  const button = screen.getByRole<HTMLButtonElement>('button', { name: '检查更新' })
  const check = async (times: number) => {
    fireEvent.click(button)
    await waitFor(() => expect([pages.mock.calls.length, button.disabled]).toEqual([times, false]))
  }
  await check(1)
  expect([app.mock.calls.length, success.mock.calls.length]).toEqual([0, 0])
  await check(2)
  expect(success).toHaveBeenCalledWith('已是最新版本')
  HotUpdateService.hasCheckFailed = true
  await check(3)
  expect(error).toHaveBeenCalledWith('检查更新失败，请稍后重试')
})

test('on a tablet all settings are listed here, because it has no settings navigation', () => {
  vi.stubGlobal('innerWidth', 1366)
  render(<ProfileMoreSettingsPage />)
  screen.getByRole('link', { name: /账号安全/ })
  expect(screen.queryByText(/已收进左侧设置中心/)).toBeNull()
  vi.unstubAllGlobals()
})
