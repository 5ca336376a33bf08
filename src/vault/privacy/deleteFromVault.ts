import { ignoreNotFound } from '@/core/http/ApiError'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAlbumAfterDelete } from '@/media/album/albumImagesApi'
import { VaultApi } from '../api/VaultApi'
import { VaultMediaService } from '../files/VaultMediaService'
import { retryUntilResponse } from '../transfer/retryUntilResponse'

/** Deletes a file permanently, together with messages that contain nothing else. */
export async function deleteFromVault(fileId: string): Promise<void> {
  const answer = await refreshAfter(
    retryUntilResponse(() => VaultApi.deleteVaultFile(fileId)),
    'vault',
  ).catch(ignoreNotFound)
  VaultMediaService.forget([fileId])
  await refreshAlbumAfterDelete(answer?.deletedMessageIds, [fileId])
}
