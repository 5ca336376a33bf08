/** Web search through a SearXNG server, and the text of web pages. */
import { json } from 'node:stream/consumers'
import { z } from 'zod'
import { ApiError } from '../http/errors.ts'
import { readPage, request } from './readPage.ts'
import { serviceErrorMessage } from './Service.ts'
import { textOfPage } from './textOfPage.ts'

export interface Hit {
  title: string
  url: string
  /** A few lines of the page. */
  content: string
}

export interface Web {
  /** The host of the search engine. */
  host: string
  search: (words: string) => Promise<{ hits: Hit[]; bytesOut: number }>
  /** The text of a page, without its menus. A PDF or a picture has none. */
  read: (url: string) => Promise<{ text: string; bytesOut: number }>
}

const MAX_RESULTS = 8
const TIMEOUT_MS = 15_000
const MAX_BYTES = 1024 * 1024

const told = z.string().catch('')
const ANSWER = z.object({ results: z.array(z.object({ title: told, url: told, content: told })) })

export const connectWeb = (engine: string): Web => ({
  host: new URL(engine).hostname,
  async search(words) {
    const query = new URLSearchParams({ q: words, format: 'json', language: 'zh-CN' })
    const signal = AbortSignal.timeout(TIMEOUT_MS)
    let status: number | undefined
    try {
      const answer = await request(new URL(`${engine}/search?${query.toString()}`), signal)
      status = answer.statusCode
      const bytesOut = answer.socket.bytesWritten
      const { results } = ANSWER.parse(await json(answer))
      return { hits: results.filter(({ url }) => URL.canParse(url)).slice(0, MAX_RESULTS), bytesOut }
    } catch {
      console.error('没有查成', status ?? 'no connection')
      const reason = status ? '搜索服务没有答好，请检查它的设置' : serviceErrorMessage('搜索服务', status, signal)
      throw new ApiError(502, reason, 'SEARCH_FAILED')
    }
  },
  async read(url) {
    const { html, bytesOut } = await readPage(url, MAX_BYTES)
    return { text: textOfPage(html), bytesOut }
  },
})
