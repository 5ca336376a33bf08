import { openDownload } from './openDownload'

test('a download opens no window, and script URLs are refused', async () => {
  const open = vi.spyOn(window, 'open')
  const append = vi.spyOn(document.body, 'append').mockReturnValue()
  await openDownload(() => Promise.resolve({ downloadUrl: 'https://files.example.com/1.zip' }))
  expect(append).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ src: 'https://files.example.com/1.zip' }))

  // eslint-disable-next-line no-script-url
  await expect(openDownload(() => Promise.resolve({ downloadUrl: 'javascript:alert(1)' }))).rejects.toThrow('下载失败')
  await expect(openDownload(() => Promise.reject(new Error('断了')))).rejects.toThrow('断了')
  expect(append).toHaveBeenCalledTimes(1)
  expect(open).not.toHaveBeenCalled()
})
