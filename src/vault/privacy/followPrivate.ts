import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { announcePrivacyChange } from '@/media/private/privacyChanges'
import { purgePlaintextCaches } from './purgePlaintextCaches'
import { privacyChangeOf, traceFiles } from './traceFiles'

/**
 * The files whose unencrypted copies were already removed from this device. They are skipped when a
 * list reports them again.
 */
const known = new Set<string>()
window.addEventListener('privacy:vault-changed', (event) => {
  const { fileIds, privacy } = (event as CustomEvent<PrivacyChange>).detail
  if (!privacy) fileIds.forEach((id) => known.delete(id))
})
let last: Promise<unknown> = Promise.resolve()

/**
 * Called with files that are in the private space. If another device has moved them there, this removes their
 * unencrypted copies from this device.
 */
export function followPrivate(fileIds: readonly string[]): Promise<unknown> {
  const news = fileIds.filter((id) => id && !known.has(id))
  news.forEach((id) => known.add(id))
  if (news.length)
    last = last
      .then(() => forget(news))
      .catch((failure: unknown) =>
        appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) }),
      )
  return last
}

async function forget(fileIds: readonly string[]): Promise<void> {
  const files = (await traceFiles(fileIds.map((id) => ({ id })))).filter(({ isKept }) => isKept)
  if (!files.length) return
  const isDone = await purgePlaintextCaches(files, { mayComeBack: true })
  // If some copies could not be removed, the next list that reports the files causes another attempt.
  if (!isDone) fileIds.forEach((id) => known.delete(id))
  announcePrivacyChange(privacyChangeOf(files))
}
