import { mediaOf } from '../media.ts'
import { standingFolder } from '../resources/driveFolderTable.ts'
import { companionOf } from '../resources/livePhotos.ts'
import { isLiving } from '../resources/trash.ts'
import { webPagesOf } from '../resources/webPages.ts'
import type { RecordTable } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

/**
 * Earlier versions left files in folders that are gone, where no list shows them: they come to the top of the drive.
 * The video of a live photo could be deleted alone, and the photo stood still.
 */
export function returnLostFiles(world: World): void {
  const bringUp = <T extends { folderId?: string | null; deletedAt?: string | null }>(table: RecordTable<T>) => {
    for (const record of table.everyone())
      if (record.folderId && isLiving(record) && !standingFolder(world, record.userId, record.folderId))
        table.update(record, { folderId: null } as Partial<T>)
  }
  bringUp(mediaOf(world))
  bringUp(webPagesOf(world))
  for (const photo of mediaOf(world).everyone()) {
    const video = photo.livePhotoVideoId && isLiving(photo) && companionOf(world, photo)
    if (video && !isLiving(video)) mediaOf(world).update(video, { deletedAt: null })
  }
}
