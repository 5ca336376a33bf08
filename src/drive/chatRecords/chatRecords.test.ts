import { BlobReader, BlobWriter, ZipWriter } from '@zip.js/zip.js'
import { expect, test } from 'vitest'
import { isWechatRecordZipName } from '@/media/files/chatRecordNames'
import { formatWechatRecordStats } from '@/media/files/chatRecordStats'
import { unpackWechatSharePackage } from './unpackWechatSharePackage'
import { decodeWechatRecordText, extractWechatSingleMessageText, parseWechatRecordText } from './WechatChatRecordText'
import { loadWechatRecordBundle } from './zip/WechatRecordBundle'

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
  ['a photo that is named 101 times', { '记录.txt': HEADER + '[图片] a.jpg\n'.repeat(101), 'a.jpg': 'x' }, null],
  ['a video among photos', { '记录.txt': `${HEADER}[图片] a.jpg\n[视频] b.mp4`, 'a.jpg': 'x', 'b.mp4': 'y' }, null],
  ['a photo and words', { '记录.txt': `${HEADER}看\n[图片] a.jpg`, 'a.jpg': 'x' }, null],
  ['one message', { 'a/聊天记录.txt': `${HEADER}明天见`, 'b/c/聊天记录.txt': '别的' }, '明天见'],
  ['a message that is too long', { '聊天记录.txt': HEADER + '好'.repeat(30_000) }, null],
  ['two messages', { '聊天记录.txt': `${HEADER}明天见\n${HEADER}好` }, null],
])('%s', async (_, files, expected) => {
  const found = await unpackWechatSharePackage(await pack(files))
  expect(
    found?.kind === 'text' ? found.text : (found?.items.map(({ kind, file }) => `${kind} ${file.name}`) ?? null),
  ).toEqual(expected)
})

test('photos stay in the archive if together they would need too much memory', async () => {
  const photo = 'x'.repeat(30 * 1024 * 1024)
  const text = `${HEADER}[图片] a.jpg\n[图片] b.jpg`
  expect(
    await unpackWechatSharePackage(await pack({ '聊天记录.txt': text, 'a.jpg': photo, 'b.jpg': photo })),
  ).toBeNull()
})

test('a file that is not an archive is not unpacked', async () => {
  expect(await unpackWechatSharePackage(new File(['no zip'], '聊天记录.zip'))).toBeNull()
})

test.each([
  ['·小林\n2024年3月5日 09:07\n明天见', '明天见'],
  ['2024-03-05 09:07\r\n明天见', '明天见'],
  ['·甲\n·乙', null],
  ['·你好', '你好'],
  ['标题\n·小林\n2024年3月5日 09:07\n明天见', '标题\n·小林\n2024年3月5日 09:07\n明天见'],
])('%j says %j', (text, message) => expect(extractWechatSingleMessageText(text)).toBe(message))

test('archive names and text encodings of other phones are recognised', () => {
  const names = ['聊天记录_2024.zip', 'C:\\tmp\\聊天记录.ZIP', '我的聊天记录.zip', undefined]
  expect(names.map(isWechatRecordZipName)).toEqual([true, true, false, false])
  expect(decodeWechatRecordText(new Uint8Array([0xc4, 0xe3, 0xba, 0xc3]))).toBe('你好')
  expect(decodeWechatRecordText(new Uint8Array([0xff, 0xfe, 0x60, 0x4f]))).toBe('你')
})

const bytesOf = (hex: string) => Uint8Array.from(hex.split(' '), (byte) => Number.parseInt(byte, 16))
const utf16 = (text: string) =>
  new Uint8Array([0xff, 0xfe, ...new Uint8Array(Uint16Array.from(text, (letter) => letter.charCodeAt(0)).buffer)])
/** `SAID` in GBK encoding. */
const GBK = bytesOf(
  'a1 a4 bc d7 0a 32 30 32 34 c4 ea 33 d4 c2 35 c8 d5 20 30 39 3a 30 37 0a c4 e3 ba c3 0a a1 a4 d2 d2 0a 32 30 32 34 c4 ea 33 d4 c2 35 c8 d5 20 31 38 3a 33 30 0a ba c3',
)
const SAID = '·甲\n2024年3月5日 09:07\n你好\n·乙\n2024年3月5日 18:30\n好'

test.each([
  ['GBK, also in its name', GBK],
  ['UTF-16', utf16(SAID)],
  ['lines of an old Mac', new TextEncoder().encode(`\uFEFF${SAID.replaceAll('\n', '\r')}`)],
])('a conversation in %s reads the same', async (_, bytes) => {
  const zip = new ZipWriter(new BlobWriter(), {
    useUnicodeFileNames: false,
    encodeText: () => bytesOf('c1 c4 cc ec bc c7 c2 bc 2e 74 78 74'),
  })
  await zip.add('聊天记录.txt', new BlobReader(new Blob([bytes])))
  const { messages, participants, firstTimestamp, lastTimestamp } = (await loadWechatRecordBundle(await zip.close()))!
    .record
  const [startAt, endAt] = [firstTimestamp!.toISOString(), lastTimestamp!.toISOString()]
  const stats = formatWechatRecordStats({ messageCount: messages.length, participants, startAt, endAt })
  expect(stats).toBe('2 条消息 · 甲、乙 · 2024年3月5日 09:07 – 18:30')
})

test('only a name followed by a time starts a message; a date that does not exist has no timestamp', () => {
  const text =
    '标题\n·小林\n2024年2月30日 10:00\n\n  早\n·小王\n[图片] a.jpg\n[constructor]\n\n·\n2024年3月1日 8:05:09\n[ 图片 ]'
  const { messages, participants, firstTimestamp } = parseWechatRecordText(text)!
  const media = { kind: 'image', filename: 'a.jpg', marker: '[图片]' }
  expect(messages).toMatchObject([
    {
      sender: '小林',
      timeText: '2024年2月30日 10:00',
      timestamp: null,
      blocks: [
        { type: 'text', text: '  早\n·小王' },
        { type: 'media', media },
        { type: 'text', text: '[constructor]' },
      ],
    },
    { sender: '', timestamp: new Date(2024, 2, 1, 8, 5, 9), blocks: [{ type: 'text', text: '[ 图片 ]' }] },
  ])
  expect([participants, firstTimestamp]).toEqual([['小林', ''], messages[1]!.timestamp])
  expect(parseWechatRecordText('标题\n·小林\n早上好')).toBeNull()
  const head = '·小林\n2026年1月2日 10:00\n'
  expect(parseWechatRecordText(head.repeat(1_000_000))).toBeNull()
  expect(parseWechatRecordText(head + '[图片] a.jpg\n'.repeat(100_000))!.messages[0]!.blocks.length).toBeLessThan(50)
  const [long] = parseWechatRecordText(
    `·${'名'.repeat(9_000)}\n2026年1月2日 10:00\n${'好'.repeat(9_000_000)}`,
  )!.messages
  expect(JSON.stringify(long).length).toBeLessThan(22_000)
  // With a backtracking pattern this line would take days.
  expect(parseWechatRecordText(`${head}[图片]${' '.repeat(10_000_000)}a\u2028b`)?.messages).toHaveLength(1)
})

test('an archive that would unpack to a huge size is refused', async () => {
  const swelling = await pack({ '聊天记录.txt': `${HEADER}${'好'.repeat(8 * 1024 * 1024)}` })
  expect(await loadWechatRecordBundle(swelling)).toBeNull()
})
