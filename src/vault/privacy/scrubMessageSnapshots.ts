import type { Table } from 'dexie'
import { scrubPrivatizedFiles, type PrivacyChange } from '@/chat/engine/history/privacyScrub'
import type { ChatMessage } from '@/chat/engine/types'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { withoutPrivateFiles } from '@/groups/data/groupMessages'
import { db } from '@/localdata/db'
import type { GroupMessage } from '@/services/GroupsApi'

/** One table in one step: what is written meanwhile is neither lost nor missed. */
async function rewrite<Row, Field extends keyof Row>(
  table: Table<Row, string>,
  field: Field,
  what: string,
  change: (value: NonNullable<Row[Field]>) => unknown,
): Promise<void> {
  try {
    await table.toCollection().modify((row) => {
      const value = row[field]
      if (!value) return false
      const changed = change(value)
      if (changed === value) return false
      row[field] = changed as Row[Field]
      return true
    })
  } catch (failure) {
    appLogger.warn(`[PrivacyScrub] 清理${what}失败（忽略）`, { error: failureText(failure) })
  }
}

/** The conversations that this device keeps no longer show these files, nor say what they are called. */
export async function scrubMessageSnapshots(fileIds: string[], shownAs: string[] = []): Promise<void> {
  if (!fileIds.length) return
  const change: PrivacyChange = { fileIds, privacy: true, shownAs }
  const scrub = (messages: unknown[]) => scrubPrivatizedFiles(messages as ChatMessage[], change) as unknown[]
  await rewrite(db.noteMessages, 'render', '随记消息快照', (render) => scrub([render])[0])
  await rewrite(db.chatSnapshots, 'messages', '聊天历史快照', scrub)
  await rewrite(db.groupSnapshots, 'messages', '群聊消息快照', (messages) =>
    withoutPrivateFiles(messages as GroupMessage[], change),
  )
}
