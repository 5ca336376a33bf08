import { render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { startToasts } from './earlyToast'
import { lazySheet } from './lazySheet'

test('a sheet whose code fails to load closes with a message, and opens at the next try', async () => {
  appLogger.enableConsoleLog = false
  startToasts(toast)
  const said = vi.spyOn(toast, 'error')
  const load = vi.fn(async () => () => <p>网盘</p>)
  load.mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'))
  const Sheet = lazySheet(load)
  const onClose = vi.fn()
  const { unmount } = render(<Sheet onClose={onClose} />)
  await waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  expect(said).toHaveBeenCalledWith('暂时打不开，请检查网络后重试')
  unmount()
  render(<Sheet onClose={onClose} />)
  expect(await screen.findByText('网盘')).toBeTruthy()
})
