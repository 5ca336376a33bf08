import { fireEvent, render, screen } from '@testing-library/react'
import { RingtoneSettingsStore } from '@/records/planning/focus/ringtoneSettings'
import { BrowserNotificationGroup } from './BrowserNotificationGroup'

test('the browser asks for permission when notifications are switched on, and a refusal is explained', async () => {
  const requestPermission = vi.fn().mockResolvedValue('denied')
  vi.stubGlobal('Notification', { permission: 'default', requestPermission })
  RingtoneSettingsStore.getState().setNotificationEnabled(false)
  render(<BrowserNotificationGroup />)
  expect(requestPermission).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('switch', { name: '浏览器通知' }))
  await screen.findByText(/^已被浏览器拒绝。点击地址栏左侧图标/)
  expect(requestPermission).toHaveBeenCalledTimes(1)
})
