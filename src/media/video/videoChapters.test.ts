import { parseTimeAxisText } from './videoChapters'
import { videoDetails } from './VideoDetailsSheet'
import { videoDownloadName, videoNameFromUrl, videoStoragePath } from './videoFileNames'

test.each([
  ['- 00:00 - 01:30：开场', [0, 90, '开场']],
  ['- 1:02:03→1:05:00 合影', [3723, 3900, '合影']],
  ['- 02:10到01:10 标题', [70, 130, '标题']],
  ['• 03:15 下山', [195, 195, '下山']],
  ['- 03:15：下山', undefined],
  ['03:15 下山', undefined],
  ['- 07:75 下山', undefined],
  ['- 75:00 下山', undefined],
  ['- 01:00 - 75:00 下山', undefined],
])('%s', (line, chapter) => {
  const [startSec, endSec, description] = chapter ?? []
  expect(parseTimeAxisText(`**时间轴**\r\n${line}\r\n`)).toEqual(chapter ? [{ startSec, endSec, description }] : [])
})

test('name, storage path and format of a video are derived from its URL if nothing else is known', () => {
  const url = 'https://media.example/get?key=videos/2024/clip.mov&Signature=x'
  expect([videoNameFromUrl(url), videoStoragePath(url)]).toEqual(['clip.mov', 'videos/2024/clip.mov'])
  expect(videoNameFromUrl('https://media.example/folder/')).toBe('video.mp4')
  expect([videoDownloadName('会议记录', url), videoDownloadName('a.webm', url)]).toEqual(['会议记录.mp4', 'a.webm'])
  const details = Object.fromEntries(videoDetails(url, { mimeType: 'video/quicktime', duration: 65, size: 0 }))
  expect(details).toEqual({
    文件名: 'clip.mov',
    时长: '01:05',
    格式: 'MOV（video/quicktime）',
    存储路径: 'videos/2024/clip.mov',
  })
})
