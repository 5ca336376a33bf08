import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { signInTo } from '@/core/session/testSession'
import { AuthApi } from '@/services/AuthApi'
import { createTestServer } from '../../../server/testServer'
import { VaultApi } from '../api/VaultApi'
import { setVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { setUpVault } from '../unlock/setUpVault'
import { CloseVaultSection } from './CloseVaultSection'

test('a space with files can only be deleted with them, and the button is enabled after five seconds', async () => {
  vi.useFakeTimers()
  const purge = vi
    .spyOn(VaultApi, 'disableVaultAndPurge')
    .mockResolvedValue({ deletedFiles: 3, deletedFolders: 0, removedObjects: 3 })
  const onClosed = vi.fn()
  render(<CloseVaultSection fileCount={3} onClosed={onClosed} />)
  expect(screen.queryByText('关闭隐私空间')).toBeNull()
  fireEvent.click(screen.getByRole('button', { name: /关闭并删除全部内容/ }))
  const confirm = screen.getByRole<HTMLButtonElement>('button', { name: '确认删除（5s）' })
  for (let second = 0; second < 5; second += 1) {
    fireEvent.click(confirm)
    act(() => void vi.advanceTimersByTime(1000))
  }
  expect([purge.mock.calls.length, confirm.textContent]).toEqual([0, '确认删除'])
  fireEvent.click(confirm)
  await vi.waitFor(() => expect(onClosed).toHaveBeenCalled())
  vi.useRealTimers()
})

test('the space cannot be deleted while files are being moved out', () => {
  useVaultTransferState.setState({ running: true })
  render(<CloseVaultSection fileCount={3} onClosed={vi.fn()} />)
  expect(screen.queryByRole('button')).toBeNull()
  act(() => useVaultTransferState.setState({ running: false }))
  screen.getByRole('button', { name: /关闭并删除全部内容/ })
})

test('if only the response is lost, closing the space is reported as successful', async () => {
  const server = createTestServer()
  await signInTo(server)
  await AuthApi.updatePassword({ currentPassword: '', newPassword: 'Password1' })
  const { token } = await VaultApi.unlockVault({ accountPassword: 'Password1' })
  const { masterKey } = await setUpVault({ passcode: '123456' })
  await setVaultMasterKey(masterKey)
  usePrivacyVaultStore.getState().setToken(token)
  server.fail({ path: '/privacy/vault/disable', drop: true, applied: true, times: 1 })
  const success = vi.spyOn(toast, 'success')
  const onClosed = vi.fn()
  render(<CloseVaultSection fileCount={0} onClosed={onClosed} />)
  fireEvent.click(screen.getByRole('button', { name: /关闭隐私空间/ }))
  fireEvent.click(await screen.findByRole('button', { name: '关闭' }))
  await waitFor(() => expect(onClosed).toHaveBeenCalled())
  expect(success).toHaveBeenCalledWith('隐私空间已关闭')
})
