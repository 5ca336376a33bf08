import { openDownload } from './openDownload'

test('the window of a download opens with the press, before its address is known, and closes if there is none', async () => {
  const opened = { opener: window, location: { href: '' }, close: vi.fn() }
  const open = vi.spyOn(window, 'open').mockReturnValue(opened as unknown as Window)
  let answer: (address: { downloadUrl: string }) => void = () => {}
  const download = openDownload(() => new Promise((resolve) => (answer = resolve)))
  expect(open).toHaveBeenCalledTimes(1)
  answer({ downloadUrl: '/files/1.zip' })
  await download
  expect(opened).toMatchObject({ opener: null, location: { href: '/files/1.zip' } })

  await expect(openDownload(() => Promise.reject(new Error('断了')))).rejects.toThrow('断了')
  expect(opened.close).toHaveBeenCalledTimes(1)
})
