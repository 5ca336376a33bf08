/** The worker thread that extracts the text of one PDF, page by page. */
import { parentPort, workerData } from 'node:worker_threads'

/** The PDF library needs this function, and Node 20 doesn't have it. */
Promise.withResolvers ??= function () {
  let settle
  const promise = new this((...both) => (settle = both))
  const [resolve, reject] = settle
  return { promise, resolve, reject }
}
// The server may terminate this thread at any moment. Memory that `DecompressionStream` uses would then never be freed.
// Without this class, the PDF library decompresses data in JavaScript, and no memory is lost.
delete globalThis.DecompressionStream
const { getDocument, VerbosityLevel } = await import('pdfjs-dist/legacy/build/pdf.mjs')

const { data, MAX_CHARACTERS } = workerData
const cMapUrl = 'node_modules/pdfjs-dist/cmaps/'
const pdf = await getDocument({ data, cMapUrl, cMapPacked: true, verbosity: VerbosityLevel.ERRORS }).promise
let text = ''
for (let number = 1; number <= pdf.numPages && text.length < MAX_CHARACTERS; number++) {
  const { items } = await (await pdf.getPage(number)).getTextContent()
  text += `${items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : '')).join('')}\n`
}
parentPort.postMessage(text.trim())
