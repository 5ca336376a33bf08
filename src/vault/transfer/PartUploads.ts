import { createMultipartUrlSigner, requestVaultPartUploadUrls } from '../api/PresignedUploader'
import { VaultApi, type VaultTransferKind } from '../api/VaultApi'
import type { KeyBytes } from '../keys/sealing'
import { retryUntilResponse } from './retryUntilResponse'

const AT_ONCE = 3

/** Uploads one file in parts, at most three at a time. */
export class PartUploads {
  readonly parts: { partNumber: number; etag: string }[] = []
  private readonly running = new Set<Promise<void>>()
  private readonly stop = new AbortController()
  private readonly isLast = new AbortController()
  private failure: unknown
  private readonly signer

  private constructor(
    private readonly fileId: string,
    private readonly kind: VaultTransferKind,
    private readonly upload: { key: string; uploadId: string },
    signal: AbortSignal,
  ) {
    this.signer = createMultipartUrlSigner({
      batchSize: AT_ONCE,
      signUrls: (partNumbers) => requestVaultPartUploadUrls(fileId, kind, { ...upload, partNumbers }),
    })
    // Deletes the uploaded parts at once, because this needs the token of the space. If the space is being locked, the
    // token is deleted right after this event.
    signal.addEventListener('abort', () => void this.abandon(), { signal: this.isLast.signal })
  }

  static async begin(fileId: string, kind: VaultTransferKind, signal: AbortSignal): Promise<PartUploads> {
    return new PartUploads(fileId, kind, await retryUntilResponse(() => VaultApi.initiateUpload(fileId, kind)), signal)
  }

  get uploadId(): string {
    return this.upload.uploadId
  }

  /** Waits until fewer than three parts are being sent, so that encryption doesn't get ahead of the upload. */
  send = async (partNumber: number, bytes: KeyBytes | Blob): Promise<void> => {
    while (this.running.size >= AT_ONCE) await Promise.race(this.running)
    this.check()
    const sending = retryUntilResponse(() => this.signer.upload(partNumber, bytes, { signal: this.stop.signal }))
      .then(
        (etag) => void this.parts.push({ partNumber, etag }),
        (failure: unknown) => {
          this.failure ??= failure
        },
      )
      .finally(() => this.running.delete(sending))
    this.running.add(sending)
  }

  async finish(): Promise<void> {
    await Promise.all(this.running)
    this.check()
    this.parts.sort((one, other) => one.partNumber - other.partNumber)
  }

  /** Call this before the final confirmation, which must not be interrupted by an abort. */
  settle(): void {
    this.isLast.abort()
  }

  /** Aborts the running requests and lets the server delete the parts that have arrived. */
  async abandon(): Promise<void> {
    if (this.stop.signal.aborted) return
    this.stop.abort()
    await VaultApi.abortUpload(this.fileId, this.kind, this.upload).catch(() => undefined)
    await Promise.all(this.running)
  }

  private check(): void {
    if (this.failure) throw this.failure as Error
  }
}
