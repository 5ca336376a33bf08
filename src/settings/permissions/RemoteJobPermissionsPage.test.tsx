import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { UsersApi } from '@/services/UsersApi'
import { createTestServer } from '../../../server/testServer'
import { RemoteJobPermissionsPage } from './RemoteJobPermissionsPage'

test('the defaults of new tasks are saved, and research that begins by itself stays as it was chosen', async () => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn()
  localStorage.setItem('userId', user.id)
  apiClient.setToken(token)
  await UsersApi.updateAssistantSettings({ remoteJobPermissions: { proactiveResearch: true } })

  render(<RemoteJobPermissionsPage />)
  fireEvent.click(await screen.findByRole('switch', { name: '日记' }))
  fireEvent.click(screen.getByRole('button', { name: '增加出网上限' }))
  fireEvent.click(screen.getAllByRole('button', { name: '保存' })[0]!)
  await waitFor(async () =>
    expect((await UsersApi.getAssistantSettings()).remoteJobPermissions).toMatchObject({
      proactiveResearch: true,
      egressLimitBytes: 250 * 1_048_576,
      privacy: { diaries: false, notes: true },
    }),
  )
})
