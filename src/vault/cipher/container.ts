/**
 * The container is the format of every encrypted file on the server: a header, followed by encrypted chunks whose order
 * can't be changed.
 */
import { bytesToBase64 } from '@/core/text/base64'
import type { KeyBytes } from '../keys/sealing'
import { VAULT_CONSTANTS } from '../keys/vaultConstants'
import { createCrc64 } from './createSums'
import { sha256InWorker } from './sha256InWorker'

const { VAULT_CHUNK_SIZE, VAULT_HEADER_SIZE, VAULT_MAGIC, VAULT_TAG_BYTES, VAULT_PART_FLUSH_BYTES } = VAULT_CONSTANTS

/** The details of a container that are stored on the server. */
interface ContainerHeader {
  chunkSize: number
  /** base64 */
  baseNonce: string
  chunkCount: number
}

export interface ContainerEncryptResult {
  header: ContainerHeader
  cipherSize: number
  cipherCrc64: string
  plainSha256: string
  partCount: number
}

type OnProgress = (done: number, total: number) => void

export type OnPart = (partNumber: number, bytes: KeyBytes) => Promise<void>

function buildContainerHeader(baseNonce: KeyBytes, chunkCount: number, chunkSize = VAULT_CHUNK_SIZE): KeyBytes {
  if (baseNonce.length !== 8) throw new Error('baseNonce 长度必须为 8')
  const header = new Uint8Array(VAULT_HEADER_SIZE)
  header.set(new TextEncoder().encode(VAULT_MAGIC))
  header[5] = 1
  header.set(baseNonce, 10)
  const view = new DataView(header.buffer)
  view.setUint32(6, chunkSize)
  view.setUint32(18, chunkCount)
  return header
}

/**
 * Uses the header and the chunk's number as IV and additional data, so a chunk can't be decrypted at another position.
 */
function cipherOf(header: KeyBytes, index: number): AesGcmParams {
  const iv = new Uint8Array(12)
  iv.set(header.subarray(10, 18))
  new DataView(iv.buffer).setUint32(8, index)
  const additionalData = new Uint8Array(VAULT_HEADER_SIZE + 4)
  additionalData.set(header)
  additionalData.set(iv.subarray(8), VAULT_HEADER_SIZE)
  return { name: 'AES-GCM', iv, additionalData }
}

function join(pieces: readonly KeyBytes[]): KeyBytes {
  const joined = new Uint8Array(pieces.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const piece of pieces) {
    joined.set(piece, at)
    at += piece.length
  }
  return joined
}

const sliceOf = async (blob: Blob, start: number, end: number): Promise<KeyBytes> =>
  new Uint8Array(await blob.slice(start, end).arrayBuffer())

/** Browsers read one large piece of a file faster than many small ones. */
const CHUNKS_AT_ONCE = 8
const PIECE = CHUNKS_AT_ONCE * VAULT_CHUNK_SIZE

/** Yields a file piece by piece. While the caller uses one piece, the next one is read. */
async function* piecesOf(file: Blob): AsyncGenerator<KeyBytes> {
  let reading = sliceOf(file, 0, PIECE)
  for (let start = 0; start < file.size; start += PIECE) {
    const piece = await reading
    reading = sliceOf(file, start + PIECE, start + 2 * PIECE)
    // If the caller stops here, a failure of the next read must not become an unhandled rejection.
    reading.catch(() => undefined)
    yield piece
  }
}

/**
 * Reads the file once and passes its encrypted parts to `onPart`. The next part waits for `onPart`. While the browser
 * encrypts one piece, the hashes are updated and the next piece is read.
 */
export async function encryptFileToContainer(
  file: Blob,
  key: CryptoKey,
  { onPart, onProgress }: { onPart: OnPart; onProgress?: OnProgress },
): Promise<ContainerEncryptResult> {
  const chunkCount = Math.ceil(file.size / VAULT_CHUNK_SIZE)
  const baseNonce = crypto.getRandomValues(new Uint8Array(8))
  const header = buildContainerHeader(baseNonce, chunkCount)
  const [crc, digest] = await Promise.all([createCrc64(), sha256InWorker(file.size)])
  crc.update(header)
  let cipherSize = header.length
  let partCount = 0
  let pending = [header]
  let pendingSize = header.length
  const flush = async () => {
    await onPart(partCount + 1, join(pending))
    partCount += 1
    pending = []
    pendingSize = 0
  }
  const take = async (chunk: KeyBytes) => {
    crc.update(chunk)
    cipherSize += chunk.length
    if (pendingSize + chunk.length > VAULT_PART_FLUSH_BYTES) await flush()
    pending.push(chunk)
    pendingSize += chunk.length
  }
  let done = 0
  let encrypted: KeyBytes[] = []
  for await (const piece of piecesOf(file)) {
    const encrypting: Promise<ArrayBuffer>[] = []
    for (let start = 0; start < piece.length; start += VAULT_CHUNK_SIZE) {
      const chunk = piece.subarray(start, start + VAULT_CHUNK_SIZE)
      encrypting.push(crypto.subtle.encrypt(cipherOf(header, (done + start) / VAULT_CHUNK_SIZE), key, chunk))
    }
    done += piece.length
    await digest.update(piece)
    for (const chunk of encrypted) await take(chunk)
    encrypted = (await Promise.all(encrypting)).map((chunk) => new Uint8Array(chunk))
    onProgress?.(done, file.size)
  }
  for (const chunk of encrypted) await take(chunk)
  await flush()
  return {
    header: { chunkSize: VAULT_CHUNK_SIZE, baseNonce: bytesToBase64(baseNonce), chunkCount },
    cipherSize,
    cipherCrc64: crc.digest(),
    plainSha256: await digest.digest(),
    partCount,
  }
}

/** For small data, such as a thumbnail. */
export async function encryptBytesToContainer(plain: Blob, key: CryptoKey) {
  const parts: KeyBytes[] = []
  const { header, cipherCrc64 } = await encryptFileToContainer(plain, key, {
    onPart: async (_, bytes) => void parts.push(bytes),
  })
  return { cipher: join(parts), header, cipherCrc64 }
}

/** Yields the decrypted chunks of a container. Throws if a chunk was changed, moved or removed. */
async function* openContainer(container: Blob, key: CryptoKey, onProgress?: OnProgress): AsyncGenerator<ArrayBuffer> {
  const header = await sliceOf(container, 0, VAULT_HEADER_SIZE)
  if (header.length < VAULT_HEADER_SIZE) throw new Error('密文容器过短')
  if (new TextDecoder().decode(header.subarray(0, 5)) !== VAULT_MAGIC) throw new Error('密文容器标识不正确')
  if (header[5] !== 1) throw new Error('不支持的密文容器版本')
  const view = new DataView(header.buffer)
  const chunkSize = view.getUint32(6) || VAULT_CHUNK_SIZE
  const chunkCount = view.getUint32(18)
  const startOf = (index: number) => VAULT_HEADER_SIZE + index * (chunkSize + VAULT_TAG_BYTES)
  const endOf = (index: number) => Math.min(startOf(index + 1), container.size)
  const openChunk = async (index: number) => {
    if (endOf(index) - startOf(index) <= VAULT_TAG_BYTES) throw new Error('密文容器被截断')
    const chunk = await sliceOf(container, startOf(index), endOf(index))
    return crypto.subtle.decrypt(cipherOf(header, index), key, chunk)
  }
  // The next chunk is read and decrypted while the caller uses this one.
  let opening = chunkCount ? openChunk(0) : undefined
  for (let index = 0; index < chunkCount; index += 1) {
    const plain = await opening!
    opening = index + 1 < chunkCount ? openChunk(index + 1) : undefined
    // If the caller stops here, a failure of the next chunk must not become an unhandled rejection.
    opening?.catch(() => undefined)
    yield plain
    onProgress?.(endOf(index), container.size)
  }
  const end = chunkCount ? endOf(chunkCount - 1) : VAULT_HEADER_SIZE
  if (end !== container.size) throw new Error('密文容器长度不一致')
}

export async function decryptContainer(
  container: Blob,
  key: CryptoKey,
  { mimeType = 'application/octet-stream', onProgress }: { mimeType?: string; onProgress?: OnProgress } = {},
): Promise<Blob> {
  const chunks: Blob[] = []
  // Turns each chunk into a blob, because browsers can keep blobs on disk. In memory, a long video would crash the app
  // on a phone.
  for await (const chunk of openContainer(container, key, onProgress)) chunks.push(new Blob([chunk]))
  return new Blob(chunks, { type: mimeType })
}

/** Calculates the hash of the decrypted content, without keeping all of it in memory. */
export async function digestContainer(container: Blob, key: CryptoKey, onProgress?: OnProgress): Promise<string> {
  const digest = await sha256InWorker(container.size)
  for await (const chunk of openContainer(container, key, onProgress)) await digest.update(new Uint8Array(chunk))
  return digest.digest()
}

export async function digestFile(file: Blob, onProgress?: OnProgress) {
  const [crc, digest] = await Promise.all([createCrc64(), sha256InWorker(file.size)])
  let done = 0
  for await (const piece of piecesOf(file)) {
    crc.update(piece)
    done += piece.length
    await digest.update(piece)
    onProgress?.(done, file.size)
  }
  return { sha256: await digest.digest(), crc64: crc.digest() }
}
