import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'

const KEY = 'vault_device_id'

/**
 * The id of this device, for which the server stores an encrypted copy of the master key. The id stays the same as long
 * as the app is installed.
 */
export function getVaultDeviceId(): string {
  const known = keyValueStore.read(KEY)
  if (known) return known
  const id = generateUuid()
  keyValueStore.write(KEY, id)
  return id
}
