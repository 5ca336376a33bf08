import { Capacitor } from '@capacitor/core'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins, type ScreenshotItem } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { readNativeFile } from '@/core/platform/readNativeFile'
import { keyValueStore } from '@/core/storage/keyValueStore'

const SINCE_KEY = 'velmorine.screenshot-hint.since'
const ASKED_KEY = 'velmorine.screenshot-hint.permission-asked'

const writeSince = (time: number) => keyValueStore.write(SINCE_KEY, String(Math.max(0, Math.floor(time))))

/**
 * Returns a time: only screenshots taken after it are offered. Initially it is the time when the app was first started
 * on this device.
 */
export function ensureScreenshotHintSince(now = Date.now()): number {
  const since = Number(keyValueStore.read(SINCE_KEY))
  if (Number.isFinite(since) && since > 0) return since
  writeSince(now)
  return Math.floor(now)
}

interface ScreenshotHint {
  item: ScreenshotItem | null
  /** The user has attached or dismissed the screenshot: neither this one nor an older one is offered again. */
  consume: (takenAtMs: number) => void
}

export const useScreenshotHintStore = create<ScreenshotHint>()((set, get) => ({
  item: null,
  consume: (takenAtMs) => {
    writeSince(takenAtMs)
    if (get().item?.takenAtMs === takenAtMs) set({ item: null })
  },
}))

let checking: Promise<void> = Promise.resolve()

/** Looks for a new screenshot in the phone app. The permission is requested only once on each device. */
export function checkForRecentScreenshot(): Promise<void> {
  if (!isNativeApp() || !Capacitor.isPluginAvailable('ScreenshotInbox')) return Promise.resolve()
  checking = checking.then(check).catch((failure: unknown) => {
    appLogger.debug('[ScreenshotHint] 检测最近截图失败（忽略）', { error: failureText(failure) })
  })
  return checking
}

async function check(): Promise<void> {
  const { screenshotInbox } = nativePlugins
  let { status } = await screenshotInbox.checkPermission()
  if (status === 'prompt' && keyValueStore.read(ASKED_KEY) !== '1') {
    keyValueStore.write(ASKED_KEY, '1')
    status = (await screenshotInbox.requestPermission()).status
  }
  if (status !== 'granted') return
  const sinceMs = ensureScreenshotHintSince()
  const { item } = await screenshotInbox.getLatestScreenshot({ sinceMs })
  if (!item?.uri || !Number.isFinite(item.takenAtMs) || item.takenAtMs <= sinceMs) return
  const known = useScreenshotHintStore.getState().item
  if (known?.takenAtMs !== item.takenAtMs || known.size !== item.size) useScreenshotHintStore.setState({ item })
}

export async function readScreenshotFile({ uri, takenAtMs, name, mimeType }: ScreenshotItem): Promise<File> {
  const file = await readNativeFile({ uri, name: name || `screenshot-${takenAtMs}.png`, mimeType }, '截图')
  return file.type ? file : new File([file], file.name, { type: 'image/png' })
}
