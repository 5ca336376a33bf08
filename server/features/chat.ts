import type { Stage } from '../assistant/Stage.ts'
import { remainingMedia } from '../media.ts'
import type { ServerFeature } from './ServerFeature.ts'

const readList = <Item>(json = '[]') => JSON.parse(json) as Item[]

/** What came with a turn, as the assistant got it: in this order, and nothing else. */
function received({ world, turn }: Stage): string[] {
  const { imageFileIds, videoFileId, fileIds, audioFileId, references, skillSlugs, quotedMessageId } = turn.query
  const namesOf = (ids: string[]) => remainingMedia(world, turn.userId, ids).map(({ filename }) => filename)
  const one = (id?: string) => (id ? namesOf([id]) : [])
  const parts: [label: string, names: string[]][] = [
    ['图片', namesOf(readList(imageFileIds))],
    ['视频', one(videoFileId)],
    ['文件', namesOf(readList(fileIds))],
    ['录音', one(audioFileId)],
    ['网盘', readList<{ filename: string }>(references).map(({ filename }) => filename)],
    ['技能', readList(skillSlugs)],
    ['引用', quotedMessageId ? ['一条消息'] : []],
  ]
  return parts.filter(([, names]) => names.length).map(([label, names]) => `- ${label}：${names.join('、')}`)
}

export const conversation: ServerFeature = {
  scenes: {
    '#received': {
      about: '列出随这条消息一起收到的东西',
      play: (stage) => stage.say(received(stage).join('\n') || '只有文字。', { letters: 12 }),
    },
  },
}
