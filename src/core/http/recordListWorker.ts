import { parseRecordList } from './parseRecordList'

let list: ReturnType<typeof parseRecordList> | undefined

/** The first message is the server's response. Each later message has the positions of the requested records. */
self.onmessage = async ({ data }: MessageEvent<Blob | number[]>) => {
  if (data instanceof Blob) {
    list = parseRecordList(data)
    self.postMessage((await list).heads)
  } else self.postMessage((await list!).read(data))
}

// A rejected promise doesn't trigger the `error` event of a worker, and the page would wait forever. So the error is
// thrown again outside of the promise.
self.onunhandledrejection = ({ reason }) =>
  setTimeout(() => {
    throw reason
  })
