import { BlobWriter, configure, TextReader, Uint8ArrayReader, ZipWriter } from '@zip.js/zip.js'
import { accountsOf } from '../accounts/accounts.ts'
import { mediaOf } from '../media.ts'
import { addMessage } from '../messages.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import { playTune } from '../scenes/playTune.ts'
import type { Scene } from '../scenes/Scene.ts'

configure({ useWebWorkers: false })

type Line = readonly [sender: string, time: string, text: string]

const linesOf = (own: string): Line[] => [
  ['妈妈', '09:07', '楼下的桃花开了，你看'],
  ['妈妈', '09:07', '[图片] 桃花.png'],
  [own, '09:15', '真好看。阳台的茉莉缓过来了吗'],
  ['爸爸', '09:21', '缓过来了，我把它挪到东边，风小'],
  ['爸爸', '09:22', '[视频] 阳台.mp4'],
  [own, '09:24', '周末我回家看看'],
  ['林晨', '12:30', '[语音] 回家的路.wav'],
  ['林晨', '12:31', '车票我来买\n高铁还是自驾'],
  ['爸爸', '12:40', '[文件] 花架尺寸.txt'],
  ['爸爸', '12:41', '[图片] 旧花架.png'],
  ['妈妈', '18:28', '[动画表情]'],
  [own, '18:30', '高铁吧，周五晚上到'],
]

/** A day in the chat of a family, then short messages on the following days, up to `count` in total. */
function textOf(own: string, count: number): string {
  const lines = linesOf(own).map(([sender, time, text]) => `·${sender}\n2024年3月5日 ${time}\n${text}`)
  const two = (value: number) => String(value).padStart(2, '0')
  for (let at = lines.length; at < count; at++) {
    const time = `2024年${4 + (Math.floor(at / 2000) % 8)}月${1 + (Math.floor(at / 80) % 25)}日`
    lines.push(
      `·${at % 3 ? '妈妈' : own}\n${time} ${two(8 + Math.floor((at % 80) / 8))}:${two(at % 60)}\n第 ${at + 1} 条，今天风小`,
    )
  }
  return `「我们一家」的聊天记录\n\n${lines.join('\n\n')}\n`
}

export async function packRecord(own: string, count = 0): Promise<Uint8Array<ArrayBuffer>> {
  const zip = new ZipWriter(new BlobWriter())
  await zip.add('聊天记录.txt', new TextReader(textOf(own, count)))
  await zip.add('桃花.png', new Uint8ArrayReader(drawPicture()))
  await zip.add('回家的路.wav', new Uint8ArrayReader(playTune(4)))
  await zip.add('花架尺寸.txt', new TextReader('长 120 cm，深 32 cm'))
  // This video is too large to be extracted from the archive.
  await zip.add('阳台.mp4', new Uint8ArrayReader(new Uint8Array(11 * 1024 * 1024)))
  return new Uint8Array(await (await zip.close()).arrayBuffer())
}

export const recordScene: Scene = {
  about: '发来一份转发的聊天记录，后面可写消息条数，如 #record 20000',
  async play(writer, rest) {
    const { world, turn } = writer
    const own = accountsOf(world).find(turn.userId)!.username
    const bytes = await packRecord(own, Math.min(Number.parseInt(rest, 10) || 0, 50_000))
    const fields = { type: 'file', filename: `聊天记录_${Date.now()}.zip`, mimeType: 'application/zip' }
    const { id } = mediaOf(world).insert(turn.userId, { ...fields, size: bytes.length })
    await world.files.write(id, bytes)
    addMessage(world, turn.userId, { type: 'file', sessionId: turn.sessionId, fileFileId: id })
    await writer.say('发好了，稍等就能看到。')
  },
}
