import { openFirstSheet } from './readWorkbook'

let next: Awaited<ReturnType<typeof openFirstSheet>> | undefined

/** The first message contains the workbook. Each later one asks for more rows. */
self.onmessage = async ({ data }: MessageEvent<Blob | null>) => {
  try {
    if (data) next = await openFirstSheet(data)
    self.postMessage(next!())
  } catch (failure) {
    self.postMessage(String(failure))
  }
}
