import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { tellPrivacyChange } from '@/media/private/privacyChanges'
import { findCopies } from './findCopies'
import { purgePlaintextCaches, shownAsOf } from './purgePlaintextCaches'

/** Lists name the same files again and again. */
const known = new Set<string>()
let last: Promise<unknown> = Promise.resolve()

/** Another device has moved files into the private space: what this one keeps of them in the clear goes, too. */
export function followPrivate(fileIds: readonly string[]): Promise<unknown> {
  const news = fileIds.filter((id) => id && !known.has(id))
  news.forEach((id) => known.add(id))
  if (news.length)
    last = last
      .then(() => forget(new Set(news)))
      .catch((failure: unknown) =>
        appLogger.warn('[PrivacyPurge] 清理本机明文缓存失败（忽略）', { error: failureText(failure) }),
      )
  return last
}

async function forget(fileIds: ReadonlySet<string>): Promise<void> {
  const files = await findCopies(fileIds)
  if (!files.length) return
  await purgePlaintextCaches(files, { mayComeBack: true })
  tellPrivacyChange({ fileIds: files.map(({ id }) => id), privacy: true, shownAs: shownAsOf(files) })
}
