import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { nativePlugins } from '@/core/platform/nativePlugins'
import * as goalReminders from '@/services/notices/goalReminders'
import * as push from '@/services/notices/pushNotifications'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { NotificationPermissionPrompt } from './NotificationPermissionPrompt'

let display = 'prompt'
const requestPermissions = vi.fn(async () => ({ display: 'granted' }))
const ann = { id: 'ann', phone: '13700000000' }

const open = async (session: object = { user: ann, phoneKnown: true }) => {
  const view = render(
    <AuthContext value={session as AuthContextValue}>
      <NotificationPermissionPrompt />
    </AuthContext>,
  )
  await act(async () => undefined)
  const isAsking = screen.queryByText('开启消息通知') !== null
  return { ...view, isAsking }
}

test('the prompt is shown once, after the onboarding, and only if the permission is undecided', async () => {
  nativePlugins.localNotifications = {
    checkPermissions: async () => ({ display }),
    requestPermissions,
  } as unknown as typeof nativePlugins.localNotifications
  const init = [
    vi.spyOn(goalReminders, 'syncGoalReminders').mockResolvedValue(undefined as never),
    vi.spyOn(push, 'initPushNotifications').mockResolvedValue(undefined as never),
  ]
  const refuses = async (session?: object) => {
    const { isAsking, unmount } = await open(session)
    unmount()
    return !isAsking
  }
  // Another user has completed the onboarding on this device.
  useOnboardingStore.setState({ isCompleted: true, ownerId: 'bob' })
  expect(await refuses()).toBe(true)
  useOnboardingStore.setState({ ownerId: 'ann' })
  expect(await refuses({ user: { id: 'ann' }, phoneKnown: true })).toBe(true)
  display = 'denied'
  expect(await refuses()).toBe(true)

  display = 'prompt-with-rationale'
  const first = await open()
  expect(first.isAsking).toBe(true)
  fireEvent.click(screen.getByRole('button', { name: '开启通知' }))
  await waitFor(() => init.forEach((each) => expect(each).toHaveBeenCalledOnce()))
  first.unmount()
  expect(await refuses()).toBe(true)
  expect(requestPermissions).toHaveBeenCalledOnce()
})
