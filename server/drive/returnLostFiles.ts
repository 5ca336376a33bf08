import { mediaOf } from '../media.ts'
import { standingFolder } from '../resources/driveFolderTable.ts'
import { isLiving } from '../resources/trash.ts'
import { webPagesOf } from '../resources/webPages.ts'
import type { RecordTable } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/** What earlier versions left in a folder that is gone stands in no list. It comes to the top of the drive. */
export function returnLostFiles(world: World): void {
  const bringUp = <T extends { folderId?: string | null; deletedAt?: string | null }>(table: RecordTable<T>) => {
    for (const record of table.everyone())
      if (record.folderId && isLiving(record) && !standingFolder(world, record.userId, record.folderId))
        table.update(record, { folderId: null } as Partial<T>)
  }
  bringUp(mediaOf(world))
  bringUp(webPagesOf(world))
}
