import { keyValueStore } from '@/core/storage/keyValueStore'

const WAITING = 'hotupdate_waiting_bundle'

/** A downloaded bundle (a version of the app's web code) that will be applied at the next start. */
export interface WaitingBundle {
  id: string
  version: string
  checksum: string
  /**
   * The version that the bundle replaces. If another version is running at the next start, the app was installed anew
   * and may be newer than the bundle. The bundle isn't applied then.
   */
  replaces: string
}

export function readWaitingBundle(): WaitingBundle | null {
  try {
    return JSON.parse(keyValueStore.read(WAITING) ?? 'null') as WaitingBundle | null
  } catch {
    return null
  }
}

export function keepWaitingBundle(bundle: WaitingBundle | null): void {
  if (bundle) keyValueStore.write(WAITING, JSON.stringify(bundle))
  else keyValueStore.remove(WAITING)
}
