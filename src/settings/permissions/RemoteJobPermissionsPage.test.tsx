import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { appRouter } from '@/core/navigation/appRouter'
import { signInTo } from '@/core/session/testSession'
import { UsersApi } from '@/services/UsersApi'
import { createTestServer } from '../../../server/testServer'
import { RemoteJobPermissionsPage } from './RemoteJobPermissionsPage'

test('saving sends only the permissions changed here, and keeps those from another device', async () => {
  const server = createTestServer()
  await signInTo(server)
  const save = () => fireEvent.click(screen.getAllByRole('button', { name: '保存' })[0]!)
  const isAllowed = (name: string) => screen.getByRole('switch', { name }).getAttribute('aria-checked') === 'true'
  const atServer = async () => (await UsersApi.getAssistantSettings()).remoteJobPermissions

  render(<RemoteJobPermissionsPage />)
  fireEvent.click(await screen.findByRole('switch', { name: '记账' }))
  await UsersApi.updateAssistantSettings({
    remoteJobPermissions: { proactiveResearch: true, privacy: { diaries: false } },
  })
  save()
  await waitFor(async () =>
    expect(await atServer()).toMatchObject({
      proactiveResearch: true,
      egressMode: 'open',
      privacy: { diaries: false, finance: false, notes: true },
    }),
  )
  await waitFor(() => expect([isAllowed('日记'), isAllowed('记账')]).toEqual([false, false]))

  // Another device changes the permission that was saved above. The next save must not overwrite it.
  await UsersApi.updateAssistantSettings({ remoteJobPermissions: { privacy: { finance: true, health: false } } })
  await waitFor(() =>
    expect(screen.getByRole<HTMLButtonElement>('button', { name: '增加出网上限' }).disabled).toBe(false),
  )
  fireEvent.click(screen.getByRole('button', { name: '增加出网上限' }))
  save()
  await waitFor(async () =>
    expect(await atServer()).toMatchObject({
      egressLimitBytes: 250 * 1_048_576,
      privacy: { finance: true, health: false },
    }),
  )
})

test('unsaved switches are still there when the user comes back, until they are saved', async () => {
  await signInTo(createTestServer())
  const open = async () => {
    appRouter.replace('/profile/task-permissions')
    render(<RemoteJobPermissionsPage />)
    return screen.findByRole('switch', { name: '记账' })
  }
  const leave = () => {
    appRouter.replace('/')
    cleanup()
  }
  fireEvent.click(await open())
  leave()
  expect((await open()).getAttribute('aria-checked')).toBe('false')
  fireEvent.click(screen.getAllByRole('button', { name: '保存' })[0]!)
  await waitFor(async () =>
    expect((await UsersApi.getAssistantSettings()).remoteJobPermissions).toMatchObject({ privacy: { finance: false } }),
  )
  leave()
  await UsersApi.updateAssistantSettings({ remoteJobPermissions: { privacy: { finance: true } } })
  const again = await open()
  await waitFor(() => expect(again.getAttribute('aria-checked')).toBe('true'))
})
