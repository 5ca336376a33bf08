/** The title of a web page that a message links to. Its address is a stranger's, so only public hosts are asked. */
import { get as getHttp, type IncomingMessage } from 'node:http'
import { get as getHttps } from 'node:https'
import { isIP } from 'node:net'
import { Hono } from 'hono'
import { badRequest, Refusal } from '../answers.ts'
import { lookupPublic } from '../publicHosts.ts'
import type { SignedIn } from '../session.ts'

const AT_MOST_MS = 6_000
const AT_MOST_BYTES = 256 * 1024
const REDIRECTS = 3

function readAddress(text: string, base?: string): URL {
  const url = URL.canParse(text, base) ? new URL(text, base) : undefined
  const isNamed = url && !isIP(url.hostname.replace(/^\[|\]$/g, '')) && url.hostname.includes('.')
  if (!isNamed || !/^https?:$/.test(url.protocol) || url.port) throw badRequest('不支持这个地址')
  return url
}

const request = (url: URL, signal: AbortSignal): Promise<IncomingMessage> =>
  new Promise((resolve, reject) => {
    const get = url.protocol === 'https:' ? getHttps : getHttp
    const headers = { Accept: 'text/html', 'User-Agent': 'Mozilla/5.0 (link preview)' }
    get(url, { lookup: lookupPublic, signal, headers }, resolve).on('error', reject)
  })

async function readPage(address: string): Promise<string> {
  const signal = AbortSignal.timeout(AT_MOST_MS)
  let url = readAddress(address)
  for (let step = 0; step <= REDIRECTS; step++) {
    const answer = await request(url, signal)
    const { location, 'content-type': type = '' } = answer.headers
    if (location && answer.statusCode! >= 300 && answer.statusCode! < 400) {
      answer.destroy()
      url = readAddress(location, url.href)
      continue
    }
    if (answer.statusCode !== 200 || !type.includes('html')) {
      answer.destroy()
      break
    }
    const chunks: Buffer[] = []
    let size = 0
    for await (const chunk of answer as AsyncIterable<Buffer>) {
      chunks.push(chunk)
      size += chunk.length
      if (size >= AT_MOST_BYTES) break
    }
    const charset = /charset=["']?([\w-]+)/i.exec(type + Buffer.concat(chunks).toString('latin1', 0, 2048))?.[1]
    return decode(Buffer.concat(chunks), charset)
  }
  return ''
}

function decode(bytes: Buffer, charset = 'utf-8'): string {
  try {
    return new TextDecoder(charset).decode(bytes)
  } catch {
    return bytes.toString('utf8')
  }
}

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'", nbsp: ' ' }

export function titleOfPage(html: string): string {
  const written = /<title[^<>]*>([^<]*)/i.exec(html)?.[1] ?? ''
  const text = written.replace(/&(?:#(\d{1,6})|#x([\da-f]{1,5})|(\w+));/gi, (whole, number, hex, name: string) => {
    const code = Number(number ?? `0x${hex}`)
    return name ? (ENTITIES[name.toLowerCase()] ?? whole) : code <= 0x10ffff ? String.fromCodePoint(code) : whole
  })
  return text.replace(/\s+/g, ' ').trim().slice(0, 200)
}

export const linkPreviewRoutes = () =>
  new Hono<SignedIn>().get('/link-preview', async (c) => {
    const html = await readPage(c.req.query('url') ?? '').catch((failure: unknown) => {
      if (failure instanceof Refusal) throw failure
      throw new Refusal(502, '打不开这个网页', 'UNREACHABLE')
    })
    return c.json({ title: titleOfPage(html) })
  })
