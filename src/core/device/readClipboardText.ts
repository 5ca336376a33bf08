import { Capacitor } from '@capacitor/core'
import { nativePlugins } from '../platform/nativePlugins'
import { isNativeApp } from '../platform/platform'

const MAX_CLIPBOARD_OFFER_CHARS = 5000

/** The text in the clipboard. Null if there is none, it is too long, or reading it would need the user's permission. */
export async function readClipboardText(): Promise<string | null> {
  try {
    const hasPlugin = isNativeApp() && Capacitor.isPluginAvailable('VelmorineClipboard')
    const text = hasPlugin ? (await nativePlugins.clipboard.readText()).text : await readFromBrowser()
    const trimmed = typeof text === 'string' ? text.trim() : ''
    return trimmed && trimmed.length <= MAX_CLIPBOARD_OFFER_CHARS ? trimmed : null
  } catch {
    return null
  }
}

async function readFromBrowser(): Promise<string | undefined> {
  if (!navigator.clipboard?.readText) return undefined
  if (navigator.permissions) {
    const { state } = await navigator.permissions.query({ name: 'clipboard-read' as PermissionName })
    if (state !== 'granted') return undefined
  }
  return navigator.clipboard.readText()
}
