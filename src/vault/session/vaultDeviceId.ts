import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'

const KEY = 'vault_device_id'

/** Names this device's own copy of the wrapped master key, for as long as the app is installed. */
export function getVaultDeviceId(): string {
  const known = keyValueStore.read(KEY)
  if (known) return known
  const id = generateUuid()
  keyValueStore.write(KEY, id)
  return id
}
