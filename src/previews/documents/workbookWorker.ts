import { readFirstSheet } from './readWorkbook'

self.onmessage = async ({ data }: MessageEvent<Blob>) => {
  self.postMessage(await readFirstSheet(data).catch((failure: unknown) => String(failure)))
}
