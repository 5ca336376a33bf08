import { encryptFileToContainer } from '@/vault/cipher/container'
import { importVaultAesKey } from '@/vault/keys/masterKeyEnvelope'

/** What this page offers to the benchmark. */
export interface EncryptionWindow extends Window {
  /**
   * Encrypts a file of `size` MiB. Returns how many ms the app's encryption takes (`app`), and how many it takes only
   * to read the file and call Web Crypto (`bare`).
   */
  encrypt: (size: number) => Promise<{ app: number; bare: number }>
}

declare const window: EncryptionWindow

const MIB = 1_048_576

async function timeOf(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

window.encrypt = async (size) => {
  const piece = crypto.getRandomValues(new Uint8Array(65_536))
  const mib = new Blob(Array.from({ length: MIB / piece.length }, () => piece))
  const file = new Blob(Array.from({ length: size }, () => mib))
  const key = await importVaultAesKey(crypto.getRandomValues(new Uint8Array(32)))
  const bare = async () => {
    for (let start = 0; start < file.size; start += MIB) {
      const plain = await file.slice(start, start + MIB).arrayBuffer()
      await crypto.subtle.encrypt({ name: 'AES-GCM', iv: new Uint8Array(12) }, key, plain)
    }
  }
  const app = () => encryptFileToContainer(file, key, { onPart: async () => {} })
  return { bare: await timeOf(bare), app: await timeOf(app) }
}
