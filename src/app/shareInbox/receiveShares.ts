import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins, type ShareItem } from '@/core/platform/nativePlugins'
import { onAppResume } from '../startup/watchAppState'
import { shareKey } from './shareDrafts'

type TakeItems = (items: readonly ShareItem[]) => void

const MISSING_PLUGIN = /not implemented|not available|unimplemented|未实现/i

/**
 * The files that were already passed on in this run. The phone reports each file twice: by an event, and when the app
 * asks for pending shares.
 */
const seen = new Set<string>()
const listeners = new Set<TakeItems>()
let isListening = false

function passOn(items: readonly ShareItem[] | undefined, takers: Iterable<TakeItems>): void {
  const fresh = (items ?? []).filter((item) => !seen.has(shareKey(item)) && seen.add(shareKey(item)))
  if (fresh.length) for (const take of takers) take(fresh)
}

async function fetchPendingShares(take: TakeItems): Promise<void> {
  try {
    passOn((await nativePlugins.shareInbox.getPendingShares()).items, [take])
  } catch (failure) {
    const error = failureText(failure)
    if (MISSING_PLUGIN.test(error))
      appLogger.debug('[ShareInbox] 拉取待处理分享失败（原生插件不可用，忽略）', { error })
    else appLogger.warn('[ShareInbox] 拉取待处理分享失败（忽略）', { error })
  }
}

/**
 * Calls `take` with the files that other apps have shared, and with each file that they share later. Returns a function
 * that stops this.
 */
export function receiveShares(take: TakeItems): () => void {
  listeners.add(take)
  if (!isListening) {
    isListening = true
    nativePlugins.shareInbox
      .addListener('share', ({ items }) => passOn(items, listeners))
      .catch((failure: unknown) =>
        appLogger.debug('[ShareInbox] 注册分享监听失败（旧版 APK 未含此能力，忽略）', { error: failureText(failure) }),
      )
  }
  void fetchPendingShares(take)
  const stopResume = onAppResume(() => void fetchPendingShares(take))
  return () => {
    listeners.delete(take)
    stopResume()
  }
}
