import { unlessGone } from '@/core/http/ApiError'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { refreshAlbumAfterDelete } from '@/media/album/albumImagesApi'
import { VaultApi } from '../api/VaultApi'
import { VaultMediaService } from '../files/VaultMediaService'
import { insist } from '../transfer/insist'

/** For good, and with it the messages that had nothing else. */
export async function deleteFromVault(fileId: string): Promise<void> {
  const answer = await changing(
    insist(() => VaultApi.deleteVaultFile(fileId)),
    'vault',
  ).catch(unlessGone)
  VaultMediaService.forget([fileId])
  await refreshAlbumAfterDelete(answer?.deletedMessageIds, [fileId])
}
