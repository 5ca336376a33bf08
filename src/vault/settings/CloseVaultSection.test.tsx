import { act, fireEvent, render, screen } from '@testing-library/react'
import { VaultApi } from '../api/VaultApi'
import { CloseVaultSection } from './CloseVaultSection'

test('with files inside, only their deletion is offered, and its button wakes after five seconds', async () => {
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
