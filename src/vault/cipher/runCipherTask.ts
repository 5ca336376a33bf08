/*
 * Picks the container function for a task by its `kind`. `cipherInWorker` calls it directly for
 * small files, and the worker calls it for large ones, so both ways give the same results.
 */
import {
  decryptContainer,
  digestContainer,
  digestFile,
  encryptFileToContainer,
  type ContainerEncryptResult,
  type OnPart,
} from './container'

/** The tasks that take long for a large file. */
export type CipherTask =
  | { kind: 'encrypt'; file: Blob; key: CryptoKey }
  | { kind: 'decrypt'; file: Blob; key: CryptoKey; mimeType?: string }
  | { kind: 'digestContainer'; file: Blob; key: CryptoKey }
  | { kind: 'digestFile'; file: Blob }

/**
 * The keys match the `kind` values, which lets `cipherInWorker` derive the result type from the
 * task.
 */
export interface CipherResults {
  encrypt: ContainerEncryptResult
  decrypt: Blob
  digestContainer: string
  digestFile: { sha256: string; crc64: string }
}

export interface CipherHooks {
  onPart?: OnPart
  onProgress?: (done: number, total: number) => void
}

/**
 * Only 'encrypt' uses `onPart`. Without that hook, the encrypted parts are dropped and just the
 * summary is returned.
 */
export function runCipherTask(task: CipherTask, { onPart = async () => {}, onProgress }: CipherHooks) {
  switch (task.kind) {
    case 'encrypt':
      return encryptFileToContainer(task.file, task.key, { onPart, onProgress })
    case 'decrypt':
      return decryptContainer(task.file, task.key, { mimeType: task.mimeType, onProgress })
    case 'digestContainer':
      return digestContainer(task.file, task.key, onProgress)
    case 'digestFile':
      return digestFile(task.file, onProgress)
  }
}
