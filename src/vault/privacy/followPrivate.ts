import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { tellPrivacyChange } from '@/media/private/privacyChanges'
import { purgePlaintextCaches } from './purgePlaintextCaches'
import { privacyChangeOf, traceFiles } from './traceFiles'

/** Lists name the same files again and again. */
const known = new Set<string>()
window.addEventListener('privacy:vault-changed', (event) => {
  const { fileIds, privacy } = (event as CustomEvent<PrivacyChange>).detail
  if (!privacy) fileIds.forEach((id) => known.delete(id))
})
let last: Promise<unknown> = Promise.resolve()

/** Another device has moved files into the private space: what this one keeps of them in the clear goes, too. */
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
  await purgePlaintextCaches(files, { mayComeBack: true })
  tellPrivacyChange(privacyChangeOf(files))
}
