import { nativePlugins } from '@/core/platform/nativePlugins'
import { keyValueStore } from '@/core/storage/keyValueStore'

/**
 * Uses the phone's native preferences, which are kept even if the storage of the web view is cleared. If they fail, the
 * browser's storage is used.
 */
export async function readUpdatePreference(key: string): Promise<string | null> {
  try {
    return (await nativePlugins.preferences.get({ key })).value
  } catch {
    return keyValueStore.read(key)
  }
}

export async function writeUpdatePreference(key: string, value: string): Promise<void> {
  try {
    await nativePlugins.preferences.set({ key, value })
  } catch {
    keyValueStore.write(key, value)
  }
}

/** @public */
export async function removeUpdatePreference(key: string): Promise<void> {
  try {
    await nativePlugins.preferences.remove({ key })
  } catch {
    keyValueStore.remove(key)
  }
}
