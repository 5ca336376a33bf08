import { createSha256 } from './createSums'

const starting = createSha256()

/** A message with bytes adds them to the hash. A message without bytes requests the result. */
self.onmessage = async ({ data: bytes }: MessageEvent<Uint8Array | undefined>) => {
  const sum = await starting
  if (bytes) await sum.update(bytes)
  self.postMessage(bytes ? '' : await sum.digest())
}
