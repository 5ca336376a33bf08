import { createSha256 } from './createSums'

const starting = createSha256()

/** Adds each piece. A message without one asks for the sum. */
self.onmessage = async ({ data: bytes }: MessageEvent<Uint8Array | undefined>) => {
  const sum = await starting
  if (bytes) await sum.update(bytes)
  self.postMessage(bytes ? '' : await sum.digest())
}
