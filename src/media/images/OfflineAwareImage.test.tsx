import { act, fireEvent, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { OfflineAwareImage } from './OfflineAwareImage'

const URL_ELSEWHERE = 'https://img.example/a.png'
const link = (isUp: boolean) => act(async () => networkStatusMonitor.holdOffline(!isUp))

afterEach(() => link(true))

test('a picture that is shown stays, however often the link goes and comes', async () => {
  render(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  fireEvent.load(await screen.findByAltText('海'))
  for (const isUp of [false, true, false]) {
    await link(isUp)
    expect(screen.getByAltText<HTMLImageElement>('海').src).toBe(URL_ELSEWHERE)
  }
})

test('without a link a picture that is not on the device says so, and comes with the link', async () => {
  await link(false)
  render(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  await screen.findByRole('img', { name: '离线未缓存：海' })
  await link(true)
  expect((await screen.findByAltText<HTMLImageElement>('海')).src).toBe(URL_ELSEWHERE)
})

test('a picture chosen without a link gives way to the one at the server', async () => {
  await link(false)
  const { rerender } = render(<OfflineAwareImage src="blob:chosen" alt="海" />)
  fireEvent.load(await screen.findByAltText('海'))
  await link(true)
  rerender(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  expect((await screen.findByAltText<HTMLImageElement>('海')).src).toBe(URL_ELSEWHERE)
})

test('a picture that a server in trouble did not give comes when it answers again', async () => {
  render(<OfflineAwareImage src={URL_ELSEWHERE} alt="海" />)
  fireEvent.error(await screen.findByAltText('海'))
  await screen.findByRole('img', { name: '图片无法加载：海' })
  act(() => networkStatusMonitor.reportFailure('gateway'))
  expect(screen.queryByAltText('海')).toBeNull()
  act(() => networkStatusMonitor.reportSuccess())
  await screen.findByAltText('海')
})
