import { useSyncExternalStore } from 'react'
import { keyValueStore } from '../storage/keyValueStore'

/** A setting of this device: whether the app may read the clipboard when the user returns to it. */
const CLIPBOARD_PASTE_ENABLED_KEY = 'velmorine:clipboard-paste:enabled'
const CLIPBOARD_PASTE_ENABLED_EVENT = 'velmorine:clipboard-paste-enabled-change'

const isEnabled = (): boolean => keyValueStore.read(CLIPBOARD_PASTE_ENABLED_KEY) === '1'

function subscribe(listener: () => void): () => void {
  window.addEventListener(CLIPBOARD_PASTE_ENABLED_EVENT, listener)
  window.addEventListener('storage', listener)
  return () => {
    window.removeEventListener(CLIPBOARD_PASTE_ENABLED_EVENT, listener)
    window.removeEventListener('storage', listener)
  }
}

export const useClipboardPasteEnabled = (): boolean => useSyncExternalStore(subscribe, isEnabled)

export function setClipboardPasteEnabled(on: boolean): void {
  keyValueStore.write(CLIPBOARD_PASTE_ENABLED_KEY, on ? '1' : '0')
  window.dispatchEvent(new Event(CLIPBOARD_PASTE_ENABLED_EVENT))
}
