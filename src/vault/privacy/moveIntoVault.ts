import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { clearMediaCacheBansForUrls } from '@/localdata/files/mediaCacheBans'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { tellPrivacyChange } from '@/media/private/privacyChanges'
import type { PlainFile } from '@/media/private/vaultFiles'
import { forgetWebPage } from '@/previews/webpages/forgetWebPage'
import { releaseDriveItemPurge } from '@/services/driveCache'
import { VaultApi } from '../api/VaultApi'
import { hasVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { getVaultToken } from '../session/usePrivacyVaultStore'
import { insist } from '../transfer/insist'
import { enqueueVaultTransfers } from '../transfer/vaultTransferQueue'
import { addressesOf, forgetInBrowser, purgePlaintextCaches } from './purgePlaintextCaches'
import { scrubMessageSnapshots } from './scrubMessageSnapshots'

const AT_ONCE = 6

async function settleAll<T, R>(items: readonly T[], work: (item: T) => Promise<R>): Promise<PromiseSettledResult<R>[]> {
  const results: PromiseSettledResult<R>[] = []
  for (let start = 0; start < items.length; start += AT_ONCE)
    results.push(...(await Promise.allSettled(items.slice(start, start + AT_ONCE).map(work))))
  return results
}

let last: Promise<unknown> = Promise.resolve()

/**
 * Makes files private. Nobody but the open space finds them from then on; while it is open they are encrypted at once,
 * else at the next visit. Tells the user how it went, and gives back the ids of those that moved.
 */
export function moveIntoVault(files: readonly PlainFile[]): Promise<string[]> {
  const move = last.then(() => moveAll(files))
  last = move.catch(() => undefined)
  return move
}

async function moveAll(files: readonly PlainFile[]): Promise<string[]> {
  if (!files.length) return []
  await purgePlaintextCaches(files)
  const isOpen = hasVaultMasterKey() && getVaultToken() !== null
  const results = await settleAll(files, ({ id }) =>
    insist<unknown>(() => (isOpen ? VaultApi.adoptFile(id) : VaultApi.toggleVaultFile(id, true))),
  )
  const moved = files.filter((_, at) => results[at]!.status === 'fulfilled')
  const ids = moved.map(({ id }) => id)
  const failures = results.filter((result) => result.status === 'rejected').map(({ reason }) => reason as unknown)
  for (const failure of failures) appLogger.error('[PrivacyVault] 隐私状态变更失败', { error: failureText(failure) })
  keepAgain(files.filter((file) => !moved.includes(file)))
  if (ids.length) {
    tellPrivacyChange(ids, true)
    for (const { webPageToken } of moved) if (webPageToken) await forgetWebPage(webPageToken)
    // An open conversation may have written itself down once more before it heard of this.
    await scrubMessageSnapshots(ids)
    void forgetInBrowser(moved)
  }
  recordsChanged('drive', 'album', 'webpage', 'vault')
  const isEncrypting = isOpen && (await encryptNow(ids))
  sayHowItWent(files.length, ids.length, isEncrypting, failures[0])
  return ids
}

/** They stay where they were, and the device may keep copies again. */
function keepAgain(files: readonly PlainFile[]): void {
  clearMediaCacheBansForUrls(addressesOf(files))
  files.forEach(({ id }) => releaseDriveItemPurge(id))
}

/** The server knows most of what is to be kept of a file: whoever showed it may know only its picture. */
async function encryptNow(ids: readonly string[]): Promise<boolean> {
  try {
    const pending = (await VaultApi.listPendingFiles()).filter(({ id }) => ids.includes(id))
    enqueueVaultTransfers(pending.map((file) => ({ kind: 'encrypt', file })))
    return pending.length > 0
  } catch (failure) {
    // The next visit finds them.
    appLogger.warn('[PrivacyVault] 读取待加密文件失败', { error: failureText(failure) })
    return false
  }
}

function sayHowItWent(total: number, moved: number, isEncrypting: boolean, failure: unknown): void {
  if (!moved) toast.error((total === 1 && messageOf(failure, '')) || '设为隐私失败，请重试')
  else if (moved < total) toast.success(`已处理 ${moved} 项，${total - moved} 项失败`)
  else if (total > 1) toast.success(`已将 ${total} 项加入隐私空间${isEncrypting ? '，正在后台加密' : ''}`)
  else toast.success(isEncrypting ? '已加入隐私空间，正在后台加密' : '已加入隐私空间，可在隐私空间中查看')
}
