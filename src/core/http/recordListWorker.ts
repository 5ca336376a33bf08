import { parseRecordList } from './parseRecordList'

let list: ReturnType<typeof parseRecordList> | undefined

/** The answer of the server comes first; each message after it names the places of the records that are wanted. */
self.onmessage = async ({ data }: MessageEvent<Blob | number[]>) => {
  if (data instanceof Blob) {
    list = parseRecordList(data)
    self.postMessage((await list).heads)
  } else self.postMessage((await list!).read(data))
}

// Else the page would wait for ever: a promise that fails is no error of a worker.
self.onunhandledrejection = ({ reason }) =>
  setTimeout(() => {
    throw reason
  })
