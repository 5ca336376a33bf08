import { BlobReader, BlobWriter, ZipWriter } from '@zip.js/zip.js'
import { expect, test } from 'vitest'
import { isWechatRecordZipName } from '@/media/files/chatRecordNames'
import { unpackWechatSharePackage } from './unpackWechatSharePackage'
import { decodeWechatRecordText, extractWechatSingleMessageText } from './WechatChatRecordText'

async function pack(files: Record<string, string>): Promise<File> {
  const zip = new ZipWriter(new BlobWriter())
  for (const [name, text] of Object.entries(files)) await zip.add(name, new BlobReader(new Blob([text])))
  return new File([await zip.close()], '聊天记录.zip')
}

const HEADER = '·小林\n2024年3月5日 09:07\n'

test.each([
  ['a photo alone', { 'IMG_0001.jpg': 'x' }, ['image IMG_0001.jpg']],
  ['two photos alone', { 'a.jpg': 'x', 'b.jpg': 'y' }, null],
  ['a photo with its text', { '聊天记录.txt': `${HEADER}[图片] a.jpg`, 'images/a.jpg': 'x' }, ['image a.jpg']],
  ['a photo that is missing', { '聊天记录.txt': `${HEADER}[图片] a.jpg` }, null],
  ['a film among photos', { '记录.txt': `${HEADER}[图片] a.jpg\n[视频] b.mp4`, 'a.jpg': 'x', 'b.mp4': 'y' }, null],
  ['a photo and words', { '记录.txt': `${HEADER}看\n[图片] a.jpg`, 'a.jpg': 'x' }, null],
  ['one message', { 'a/聊天记录.txt': `${HEADER}明天见`, 'b/c/聊天记录.txt': '别的' }, '明天见'],
  ['two messages', { '聊天记录.txt': `${HEADER}明天见\n${HEADER}好` }, null],
])('%s', async (_, files, expected) => {
  const found = await unpackWechatSharePackage(await pack(files))
  expect(
    found?.kind === 'text' ? found.text : (found?.items.map(({ kind, file }) => `${kind} ${file.name}`) ?? null),
  ).toEqual(expected)
})

test('photos that are bearable alone stay packed when they would fill the memory together', async () => {
  const photo = 'x'.repeat(30 * 1024 * 1024)
  const text = `${HEADER}[图片] a.jpg\n[图片] b.jpg`
  expect(
    await unpackWechatSharePackage(await pack({ '聊天记录.txt': text, 'a.jpg': photo, 'b.jpg': photo })),
  ).toBeNull()
})

test('what is no archive stays as it is', async () => {
  expect(await unpackWechatSharePackage(new File(['no zip'], '聊天记录.zip'))).toBeNull()
})

test.each([
  ['·小林\n2024年3月5日 09:07\n明天见', '明天见'],
  ['2024-03-05 09:07\r\n明天见', '明天见'],
  ['·甲\n·乙', null],
  ['·你好', '你好'],
  ['标题\n·小林\n2024年3月5日 09:07\n明天见', '标题\n·小林\n2024年3月5日 09:07\n明天见'],
])('%j says %j', (text, message) => expect(extractWechatSingleMessageText(text)).toBe(message))

test('names and encodings of other phones', () => {
  const names = ['聊天记录_2024.zip', 'C:\\tmp\\聊天记录.ZIP', '我的聊天记录.zip', undefined]
  expect(names.map(isWechatRecordZipName)).toEqual([true, true, false, false])
  expect(decodeWechatRecordText(new Uint8Array([0xc4, 0xe3, 0xba, 0xc3]))).toBe('你好')
  expect(decodeWechatRecordText(new Uint8Array([0xff, 0xfe, 0x60, 0x4f]))).toBe('你')
})
