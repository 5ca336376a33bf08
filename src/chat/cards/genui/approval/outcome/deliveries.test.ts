import { deliveredFileName } from './downloadDeliveryFile'
import { isSafeDeliveryRoute } from './isSafeDeliveryRoute'
import { parseDeliveryDownload } from './parseDeliveryDownload'

const HASH = 'a1'.repeat(32)
const project = (path: string) => `/projects/p-1/workspace/live/file?revision=${HASH}&path=${encodeURIComponent(path)}`
const photo = `/upload/f_1/content?revision=${HASH}`

test.each([
  ['request_app_project_file_access', project('src/岸.md'), 'project'],
  ['request_app_project_file_access', project('src/../../etc'), undefined],
  ['request_app_project_file_access', project('a//b'), undefined],
  ['request_app_project_file_access', project('c:\\x'), undefined],
  ['export_app_wechat_record', '/wechat-records/r/export?revision=2024-05-01T08:30:00.000Z', 'wechat'],
  ['export_app_wechat_record', '/wechat-records/r/export?revision=2024-05-01', undefined],
  ['export_app_webpage_html', `/pages/${'b'.repeat(24)}?revision=${HASH}`, 'webpage'],
  ['download_app_album_photo', photo, 'album'],
  ['download_app_album_photo', `${photo}&x=1`, undefined],
  ['download_app_album_photo', `${photo}#x`, undefined],
  ['download_app_album_photo', `/${photo}`, undefined],
  ['download_app_album_photo', `https://a.cn${photo}`, undefined],
  ['create_todo', photo, undefined],
])('%s may deliver %s: %s', (type, href, kind) => expect(parseDeliveryDownload(type, href)?.kind).toBe(kind))

test.each([
  ['/profile/theme', true],
  ['/drive?tab=images&fileId=f_1', true],
  ['/drive?tab=images&fileId=f_1&x=1', false],
  ['/daily-digest?date=2024-05-01', true],
  ['/share/message?token=a', true],
  ['/profile/theme/../../login', false],
  ['//a.cn/profile/theme', false],
  ['/profile/theme\n', false],
])('%s is a page to open: %s', (href, isSafe) => expect(isSafeDeliveryRoute(href)).toBe(isSafe))

test('a downloaded file gets a valid file name', () => {
  const album = { kind: 'album', route: '', revision: '' } as const
  expect(deliveredFileName(album, '..a:b.jpg')).toBe('a_b.jpg')
  expect(deliveredFileName(album, '...')).toBe('照片')
  expect(deliveredFileName({ ...album, kind: 'wechat' }, '记录.zip')).toBe('微信聊天记录.zip')
  expect(deliveredFileName({ ...album, kind: 'project', path: 'src/岸.md' }, '')).toBe('岸.md')
})
