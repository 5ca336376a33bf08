import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'

const KEY = 'vault_device_id'

/** Identifies this device's copy of the wrapped master key. It stays the same as long as the app is installed. */
export function getVaultDeviceId(): string {
  const known = keyValueStore.read(KEY)
  if (known) return known
  const id = generateUuid()
  keyValueStore.write(KEY, id)
  return id
}
