import type { BundleInfo } from '@capgo/capacitor-updater'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import type { HotUpdateManifest } from './HotUpdateService'

const LOOK_EVERY_MS = 5000
const IDLE_LIMIT_MS = 90_000
const TOTAL_LIMIT_MS = 300_000

/**
 * Downloads a bundle by the native plug-in, which also verifies the checksum. A stalled download reports nothing and
 * never ends, so a watchdog stops waiting for it.
 */
export async function downloadBundleWithWatchdog(
  { url, version, checksum }: HotUpdateManifest,
  onProgress?: (percent: number) => void,
): Promise<BundleInfo> {
  const startedAt = Date.now()
  let heardAt = startedAt
  let lastPercent = -1

  const progress = await nativePlugins.liveUpdate
    .addListener('download', (event) => {
      heardAt = Date.now()
      const percent = Math.min(100, Math.max(0, Math.round(event.percent)))
      if (percent === lastPercent) return
      lastPercent = percent
      onProgress?.(percent)
    })
    .catch((failure: unknown) => {
      appLogger.warn('[HotUpdate] Download progress listener unavailable', { error: failureText(failure) })
    })

  let watchdog: ReturnType<typeof setInterval> | undefined
  const givenUp = new Promise<never>((_, reject) => {
    watchdog = setInterval(() => {
      const idle = Date.now() - heardAt
      if (idle >= IDLE_LIMIT_MS) {
        reject(new Error(`下载超时（${Math.round(idle / 1000)} 秒未收到进度），请检查网络后重试`))
      } else if (Date.now() - startedAt >= TOTAL_LIMIT_MS) {
        reject(new Error('下载超时，请检查网络后重试'))
      }
    }, LOOK_EVERY_MS)
  })

  try {
    return await Promise.race([nativePlugins.liveUpdate.download({ url, version, checksum }), givenUp])
  } finally {
    clearInterval(watchdog)
    progress?.remove().catch(() => undefined)
  }
}
