import { toast } from 'sonner'
import { downloadStem } from '@/media/images/downloadImage'
import { downloadPicture, sharePictureOutside } from './pictureActions'
import { extensionOfUrl, plainFileOf } from './pictureFileNames'

const picture = { url: 'https://img.example/a1', metadata: {}, vaultMode: false }
const said = () => [...vi.mocked(toast.success).mock.calls, ...vi.mocked(toast.error).mock.calls].flat()

beforeEach(() => {
  vi.restoreAllMocks()
  vi.spyOn(toast, 'success')
  vi.spyOn(toast, 'error')
})

test('a picture that was only opened in a tab is not reported as saved', async () => {
  vi.stubGlobal('fetch', async () => new Response('', { status: 404 }))
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  await downloadPicture(picture)
  expect(open).toHaveBeenCalledWith(picture.url, '_blank', 'noopener')
  expect(said()).toEqual([])
})

test.each([
  ['closed by the user', new DOMException('Share canceled', 'AbortError'), []],
  ['that fails', new Error('no target'), ['分享失败，请重试']],
  [
    'that is refused because the press was too long ago',
    new DOMException('', 'NotAllowedError'),
    ['已下载图片，可在本地分享'],
  ],
])("the system's share dialog, %s", async (_, failure, words) => {
  vi.stubGlobal('fetch', async () => new Response('海', { headers: { 'Content-Type': 'image/jpeg' } }))
  Object.assign(navigator, { canShare: () => true, share: () => Promise.reject(failure) })
  await sharePictureOutside(picture)
  expect(said()).toEqual(words)
})

test.each([
  ['https://img.example/a.JPEG?x=1.png', 'JPEG'],
  // The last dot belongs to the host name: this URL has no file extension.
  ['https://img.cn/a1', 'jpg'],
])('%s is saved as .%s', (url, extension) => expect(extensionOfUrl(url)).toBe(extension))

test('a saved picture is named by the time and by its key', () => {
  const now = new Date(2026, 2, 5, 8, 7, 9)
  expect(downloadStem('https://img.example/2025/03/07/8F2c41d7aa01.png?x', now)).toBe(
    'velmorine_20260305_080709_8F2c41d7',
  )
  expect(downloadStem('https://img.example/a.png', now)).toBe('velmorine_20260305_080709')
})

test('a file that moves into the private space keeps its name and gets its type', () => {
  const url = 'https://img.example/x/%E6%B5%B7.HEIC?Expires=1'
  expect(plainFileOf('1', { mimeType: 'image/*' }, url)).toMatchObject({
    url,
    filename: '海.HEIC',
    mimeType: 'image/heic',
  })
})
