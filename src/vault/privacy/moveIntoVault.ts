import { toast } from 'sonner'
import { isNetworkClassError } from '@/core/http/classifyError'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { clearMediaCacheBansForUrls } from '@/localdata/files/mediaCacheBans'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { announcePrivacyChange } from '@/media/private/privacyChanges'
import type { PlainFile } from '@/media/private/vaultFiles'
import { releaseDriveItemPurge } from '@/services/driveCache'
import { isPrivateNow } from '../api/isPrivateNow'
import { VaultApi } from '../api/VaultApi'
import { hasVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { getVaultToken } from '../session/usePrivacyVaultStore'
import { retryUntilResponse } from '../transfer/retryUntilResponse'
import { enqueueVaultTransfers } from '../transfer/vaultTransferQueue'
import { forgetInBrowser, purgePlaintextCaches } from './purgePlaintextCaches'
import { scrubMessageSnapshots } from './scrubMessageSnapshots'
import { scrubQueryCache } from './scrubQueryCache'
import { privacyChangeOf, traceFiles, type TracedFile } from './traceFiles'

const AT_ONCE = 6

interface Outcome {
  file: TracedFile
  /** Undefined if the server didn't answer. */
  isPrivate: boolean | undefined
  failure?: unknown
}

/** Calls `ask` for each file, a few at a time. */
async function askForEach(
  files: readonly TracedFile[],
  ask: (file: TracedFile) => Promise<Outcome>,
): Promise<Outcome[]> {
  const outcomes: Outcome[] = []
  for (let start = 0; start < files.length; start += AT_ONCE)
    outcomes.push(...(await Promise.all(files.slice(start, start + AT_ONCE).map(ask))))
  return outcomes
}

let last: Promise<unknown> = Promise.resolve()

/**
 * Moves files into the private space. If the space is unlocked, they are encrypted at once, otherwise at the next
 * visit. Shows the result to the user and returns the ids of the moved files.
 */
export function moveIntoVault(files: readonly PlainFile[]): Promise<string[]> {
  const move = last.then(() => moveAll(files))
  last = move.catch(() => undefined)
  return move
}

async function moveAll(given: readonly PlainFile[]): Promise<string[]> {
  if (!given.length) return []
  // Offline, the files can't be moved, so their copies on this device are still needed.
  if (!networkStatusMonitor.canRequest()) {
    showResult(given.length, 0, false, new Error('网络不可用'))
    return []
  }
  const files = await traceFiles(given)
  await purgePlaintextCaches(files)
  const isOpen = hasVaultMasterKey() && getVaultToken() !== null
  const outcomes = await askForEach(files, async (file) => {
    try {
      await retryUntilResponse<unknown>(() =>
        isOpen ? VaultApi.adoptFile(file.id) : VaultApi.toggleVaultFile(file.id, true),
      )
      return { file, isPrivate: true }
    } catch (failure) {
      appLogger.error('[PrivacyVault] 隐私状态变更失败', { error: failureText(failure) })
      // The file may have been moved although the response was lost.
      const isPrivate = isNetworkClassError(failure) ? await isPrivateNow(file.id) : false
      return { file, isPrivate, failure: failure instanceof UnknownOutcome ? undefined : failure }
    }
  })
  const ids = filesWith(outcomes, true).map(({ id }) => id)
  const unknown = filesWith(outcomes, undefined)
  allowCaching(filesWith(outcomes, false))
  const hidden = [...filesWith(outcomes, true), ...unknown]
  await hideLocally(hidden)
  void forgetInBrowser(hidden)
  recordsChanged('drive', 'album', 'diaries', 'webpage', 'vault')
  const isEncrypting = isOpen && (await encryptNow(ids))
  if (unknown.length) checkLater(unknown)
  else showResult(files.length, ids.length, isEncrypting, outcomes.find(({ failure }) => failure)?.failure)
  return ids
}

const filesWith = (outcomes: readonly Outcome[], isPrivate: boolean | undefined): TracedFile[] =>
  outcomes.filter((outcome) => outcome.isPrivate === isPrivate).map(({ file }) => file)

/**
 * As soon as the server can be reached again, asks it whether the files were moved. Until then they count as private.
 */
function checkLater(files: readonly TracedFile[]): void {
  toast.warning('网络中断，联网后会确认是否已加入隐私空间')
  const stop = whenServerReturns(async () => {
    stop()
    const outcomes = await askForEach(files, async (file) => ({ file, isPrivate: await isPrivateNow(file.id) }))
    const left = filesWith(outcomes, false)
    allowCaching(left)
    if (left.length) {
      announcePrivacyChange({ fileIds: left.map(({ id }) => id), privacy: false })
      recordsChanged('drive', 'album', 'diaries', 'webpage')
    }
    showResult(files.length, files.length - left.length, false, undefined)
  })
}

/** Removes the files from open conversations and lists, also in other tabs. */
async function hideLocally(files: readonly TracedFile[]): Promise<void> {
  if (!files.length) return
  const change = privacyChangeOf(files)
  announcePrivacyChange(change)
  // Open conversations and lists may have stored the files once more before they received the event.
  await scrubMessageSnapshots(change)
  await scrubQueryCache(change)
}

/** Called for files that were not moved. They stay in the drive, so this device may cache them again. */
function allowCaching(files: readonly TracedFile[]): void {
  clearMediaCacheBansForUrls(files.flatMap(({ urls }) => urls))
  files.forEach(({ id }) => releaseDriveItemPurge(id))
}

/** Loads the details of the files from the server, and starts to encrypt them in the background. */
async function encryptNow(ids: readonly string[]): Promise<boolean> {
  try {
    const pending = (await VaultApi.listPendingFiles()).filter(({ id }) => ids.includes(id))
    enqueueVaultTransfers(pending.map((file) => ({ kind: 'encrypt', file })))
    return pending.length > 0
  } catch (failure) {
    // The files will be encrypted at the next visit.
    appLogger.warn('[PrivacyVault] 读取待加密文件失败', { error: failureText(failure) })
    return false
  }
}

function showResult(total: number, moved: number, isEncrypting: boolean, failure: unknown): void {
  if (!moved) toast.error((total === 1 && messageOf(failure, '')) || '设为隐私失败，请重试')
  else if (moved < total) toast.success(`已处理 ${moved} 项，${total - moved} 项失败`)
  else if (total > 1) toast.success(`已将 ${total} 项加入隐私空间${isEncrypting ? '，正在后台加密' : ''}`)
  else toast.success(isEncrypting ? '已加入隐私空间，正在后台加密' : '已加入隐私空间，可在隐私空间中查看')
}
