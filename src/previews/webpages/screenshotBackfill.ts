import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { WebPageApi } from '@/services/WebPageApi'
import { captureWebPageScreenshot } from './captureWebPageScreenshot'
import { resolveWebPageAssetRefs } from './webPageLinks'

/** Pages are created without a picture. This file makes the missing pictures when the app is idle. */

const running = new Map<string, Promise<string | null>>()
let last: Promise<unknown> = Promise.resolve()

/** Makes and uploads the picture of a page, one page at a time. Resolves with its URL, or with null if that fails. */
export function requestWebPageScreenshotBackfill(token: string): Promise<string | null> {
  if (!token) return Promise.resolve(null)
  const known = running.get(token)
  if (known) return known
  const job = last.then(() => backfill(token)).finally(() => running.delete(token))
  last = job
  running.set(token, job)
  return job
}

async function backfill(token: string): Promise<string | null> {
  try {
    const { html } = await WebPageApi.getByToken(token)
    const picture = html ? await captureWebPageScreenshot(resolveWebPageAssetRefs(html)) : null
    return picture ? (await WebPageApi.uploadScreenshot(token, picture)).screenshotUrl || null : null
  } catch (failure) {
    appLogger.warn('[WebPage] 缩略图回填失败，保留占位', { error: failureText(failure) })
    return null
  }
}

/** Calls `callback` when the browser is idle. Returns a function that cancels this. */
export function scheduleIdleCallback(callback: () => void, timeout = 5000): () => void {
  if (typeof requestIdleCallback === 'function') {
    const handle = requestIdleCallback(callback, { timeout })
    return () => cancelIdleCallback(handle)
  }
  const timer = setTimeout(callback, 800)
  return () => clearTimeout(timer)
}

export function scheduleWebPageScreenshotBackfill(token: string, onUrl: (url: string) => void): () => void {
  let isWanted = true
  const cancel = scheduleIdleCallback(() => {
    void requestWebPageScreenshotBackfill(token).then((url) => {
      if (url && isWanted) onUrl(url)
    })
  })
  return () => {
    isWanted = false
    cancel()
  }
}
