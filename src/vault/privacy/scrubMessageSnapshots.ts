import type { Table } from 'dexie'
import { attachmentDatabase } from '@/chat/engine/attachments/attachmentDatabase'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'
import { scrubPrivatizedFiles, type PrivacyChange } from '@/chat/engine/history/privacyScrub'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { withoutPrivateFiles } from '@/groups/data/groupMessages'
import { db } from '@/localdata/db'
import type { GroupMessage } from '@/services/GroupsApi'

/** Changes all rows of a table in one transaction. Otherwise, messages that are stored meanwhile could be lost. */
async function rewrite<Row>(
  table: Table<Row, string>,
  what: string,
  change: (row: Row) => Partial<Row>,
): Promise<void> {
  try {
    await table.toCollection().modify((row) => {
      const changes = Object.entries(change(row)).filter(([name, value]) => row[name as keyof Row] !== value)
      Object.assign(row as object, Object.fromEntries(changes))
      return changes.length > 0
    })
  } catch (failure) {
    appLogger.warn(`[PrivacyScrub] 清理${what}失败（忽略）`, { error: failureText(failure) })
  }
}

/** Removes the files and their names from the conversations that are stored on this device. */
export async function scrubMessageSnapshots(change: PrivacyChange): Promise<void> {
  const scrub = (messages: unknown[]) => scrubPrivatizedFiles(messages as ChatMessage[], change)
  await rewrite(db.noteMessages, '随记消息快照', ({ render, content }) => {
    const left = render && scrub([render])[0]
    // `content` is a copy of the message's text, so it changes with the text.
    return { render: left as typeof render, content: content === render?.content ? left?.content : content }
  })
  await rewrite(db.chatSnapshots, '聊天历史快照', ({ messages }) => ({ messages: scrub(messages) }))
  await rewrite(db.groupSnapshots, '群聊消息快照', ({ messages }) => ({
    messages: withoutPrivateFiles(messages as GroupMessage[], change) as GroupMessage[],
  }))
  const isGone = ({ fileId }: ReferencedMedia) => change.fileIds.includes(fileId)
  await rewrite(attachmentDatabase.waiting, '附件草稿', ({ references }) => ({
    references: references.some(isGone) ? references.filter((each) => !isGone(each)) : references,
  }))
}
