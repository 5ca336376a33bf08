import { act, fireEvent, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { OfflineAwareImage } from './OfflineAwareImage'

const URL_ELSEWHERE = 'https://img.example/a.png'
const link = (isUp: boolean) => act(async () => networkStatusMonitor.holdOffline(!isUp))

afterEach(() => link(true))

test('a picture that is shown stays when the connection is lost and comes back', async () => {
  render(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  fireEvent.load(await screen.findByAltText('海'))
  for (const isUp of [false, true, false]) {
    await link(isUp)
    expect(screen.getByAltText<HTMLImageElement>('海').src).toBe(URL_ELSEWHERE)
  }
})

test('offline, a picture without a cached copy shows a notice, and it loads when the connection is back', async () => {
  await link(false)
  render(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  await screen.findByRole('img', { name: '离线未缓存：海' })
  await link(true)
  expect((await screen.findByAltText<HTMLImageElement>('海')).src).toBe(URL_ELSEWHERE)
})

test('a picture chosen offline is replaced by its uploaded copy', async () => {
  await link(false)
  const { rerender } = render(<OfflineAwareImage src="blob:chosen" alt="海" />)
  fireEvent.load(await screen.findByAltText('海'))
  await link(true)
  rerender(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  expect((await screen.findByAltText<HTMLImageElement>('海')).src).toBe(URL_ELSEWHERE)
})

test('a picture that failed to load while the server was down loads when the server is back', async () => {
  render(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  fireEvent.error(await screen.findByAltText('海'))
  await screen.findByRole('img', { name: '图片无法加载：海' })
  act(() => networkStatusMonitor.reportFailure('gateway'))
  expect(screen.queryByAltText('海')).toBeNull()
  act(() => networkStatusMonitor.reportSuccess())
  await screen.findByAltText('海')
})
