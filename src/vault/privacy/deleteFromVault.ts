import { refreshAlbumAfterDelete } from '@/media/album/albumImagesApi'
import { VaultApi } from '../api/VaultApi'
import { VaultMediaService } from '../files/VaultMediaService'

/** For good, and with it the messages that had nothing else. */
export async function deleteFromVault(fileId: string): Promise<void> {
  const answer = await VaultApi.deleteVaultFile(fileId)
  VaultMediaService.forget([fileId])
  await refreshAlbumAfterDelete(answer?.deletedMessageIds, [fileId])
}
