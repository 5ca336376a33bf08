import { Hono } from 'hono'
import { showApproval, showBlock } from '../assistant/blocks.ts'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { remainingMedia } from '../media.ts'
import { adminOperationRoutes, createAdminOperation } from '../proposals/adminOperations.ts'
import { proposalRoutes } from '../proposals/proposalRoutes.ts'
import { allBlocks, exampleChoice } from '../scenes/allBlocks.ts'
import { APPROVAL_KINDS, askApproval } from '../scenes/approvals.ts'
import type { SignedIn } from '../session.ts'
import type { ServerFeature } from './ServerFeature.ts'

const readList = <Item>(json = '[]') => JSON.parse(json) as Item[]

/** Lists what the assistant got with a message, by kind. Files of one kind are in the order in which they were sent. */
function received({ world, turn }: ReplyWriter): string[] {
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

export const chat: ServerFeature = {
  routes: (world) =>
    new Hono<SignedIn>()
      .route('/agent-tools/proposals', proposalRoutes(world))
      .route('/admin/assistant/inline', adminOperationRoutes(world)),
  scenes: {
    '#ui': {
      about: '生成的界面：一道选择题；#ui all 是全部组件',
      async play(writer, rest) {
        await writer.say(rest === 'all' ? '都在这里：' : '你来选：')
        for (const block of rest === 'all' ? allBlocks(writer) : [exampleChoice()]) await showBlock(writer, block)
        if (rest === 'all') await showApproval(writer, await askApproval(writer, 'schedule'))
      },
    },
    '#approve': {
      about: `请你确认一件事，后面可跟 ${APPROVAL_KINDS.join('、')}`,
      async play(writer, rest) {
        await writer.say('要你点头才行：')
        await showApproval(writer, await askApproval(writer, rest))
      },
    },
    '#admin': {
      about: '给管理员的操作；其他人看不到卡片',
      async play(writer) {
        await writer.say('已经准备好，等你验证身份：')
        const id = createAdminOperation(writer.world, writer.turn.userId)
        await showApproval(writer, `admin_action_${id}`)
      },
    },
    '#received': {
      about: '列出随这条消息一起收到的东西',
      play: (writer) => writer.say(received(writer).join('\n') || '只有文字。', { letters: 12 }),
    },
  },
}
