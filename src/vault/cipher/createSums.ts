import { createCRC64, createSHA256 } from 'hash-wasm'

/** The CRC-64/XZ of data that arrives in pieces, as a decimal number. The server compares it with its own result. */
export async function createCrc64() {
  const sum = await createCRC64('c96c5795d7870f42')
  return {
    update: (bytes: Uint8Array): void => void sum.update(bytes),
    digest: (): string => BigInt(`0x${sum.digest()}`).toString(),
  }
}

/** SHA-256 as a hexadecimal string. */
export async function createSha256() {
  const sum = await createSHA256()
  return {
    update: async (bytes: Uint8Array): Promise<void> => void sum.update(bytes),
    digest: async (): Promise<string> => sum.digest(),
  }
}
