/** Loads a web page. A stranger may have written its address, so only public hosts are contacted. */
import { get as getHttp, type IncomingMessage } from 'node:http'
import { get as getHttps } from 'node:https'
import { isIP, type LookupFunction } from 'node:net'
import { ApiError, badRequest } from '../http/errors.ts'
import { lookupPublic } from './publicHosts.ts'

const TIMEOUT_MS = 6_000
const REDIRECTS = 3

function readAddress(text: string, base?: string): URL {
  const url = URL.canParse(text, base) ? new URL(text, base) : undefined
  const isNamed = url && !isIP(url.hostname.replace(/^\[|\]$/g, '')) && url.hostname.includes('.')
  if (!isNamed || !/^https?:$/.test(url.protocol) || url.port) throw badRequest('不支持这个地址')
  return url
}

export const request = (url: URL, signal: AbortSignal, lookup?: LookupFunction): Promise<IncomingMessage> =>
  new Promise((resolve, reject) => {
    const get = url.protocol === 'https:' ? getHttps : getHttp
    const headers = { Accept: 'text/html, application/json', 'User-Agent': 'Mozilla/5.0 (link preview)' }
    // Without an agent, each request has its own connection. So `bytesWritten` counts only the bytes of this request.
    get(url, { lookup, signal, headers, agent: false }, resolve).on('error', reject)
  })

/** `html` is empty if the address doesn't lead to a page but, for example, to a PDF or a picture. */
export async function readPage(address: string, atMostBytes: number): Promise<{ html: string; bytesOut: number }> {
  const signal = AbortSignal.timeout(TIMEOUT_MS)
  let url = readAddress(address)
  let bytesOut = 0
  try {
    for (let step = 0; step <= REDIRECTS; step++) {
      const answer = await request(url, signal, lookupPublic)
      bytesOut += answer.socket.bytesWritten
      const { location, 'content-type': type = '' } = answer.headers
      if (answer.statusCode === 200 && type.includes('html')) {
        const chunks: Buffer[] = []
        let size = 0
        for await (const chunk of answer as AsyncIterable<Buffer>) {
          chunks.push(chunk)
          size += chunk.length
          if (size >= atMostBytes) break
        }
        return { html: decode(Buffer.concat(chunks), type), bytesOut }
      }
      answer.destroy()
      if (!location) break
      url = readAddress(location, url.href)
    }
    return { html: '', bytesOut }
  } catch (failure) {
    if (failure instanceof ApiError) throw failure
    throw new ApiError(502, '打不开这个网页', 'UNREACHABLE')
  }
}

function decode(bytes: Buffer, type: string): string {
  const charset = /charset=["']?([\w-]+)/i.exec(type + bytes.toString('latin1', 0, 2048))?.[1]
  try {
    return new TextDecoder(charset).decode(bytes)
  } catch {
    return bytes.toString('utf8')
  }
}
