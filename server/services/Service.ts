/** Another program that does something for this server: where it is, how it is asked, and what its refusal means. */

export interface Service {
  url: string
  name: string
  key?: string
}

const isAddress = (url: string): boolean => /^https?:/.test(url) && URL.canParse(url)
const withoutEnd = (url: string): string => url.replace(/\/+$/, '')

/** Set by three variables such as MODEL_URL, MODEL_NAME and MODEL_KEY. Ends the start where one of the first two is missing. */
export function readService(prefix: string, what: string): Service | undefined {
  const { [`${prefix}_URL`]: url, [`${prefix}_NAME`]: name, [`${prefix}_KEY`]: key } = process.env
  if (!url && !name) return undefined
  if (name && url && isAddress(url)) return { url: withoutEnd(url), name, key }
  console.log(`${what}用不了：${prefix}_URL（http 开头的地址）和 ${prefix}_NAME 要一起设。`)
  process.exit(1)
}

/** The address of the search engine, which only a model uses. */
export function readSearch(model?: Service): string | undefined {
  const { SEARCH_URL: url } = process.env
  if (!url) return undefined
  if (model && isAddress(url)) return withoutEnd(url)
  console.log('搜索用不了：SEARCH_URL 要是 http 开头的地址，并且要和 MODEL_URL 一起设。')
  process.exit(1)
}

export const askService = ({ url, key }: Service, path: string, body: FormData | Blob, signal: AbortSignal) =>
  fetch(`${url}/${path}`, { method: 'POST', headers: key ? { Authorization: `Bearer ${key}` } : {}, body, signal })

const OF_STATUS: Partial<Record<number, string>> = {
  401: '不认这把密钥，请检查服务器的设置',
  402: '的余额不够了',
  403: '不让用这个模型，请检查服务器的设置',
  404: '里没有这个模型，请检查服务器的设置',
  413: '收不下这么多内容',
  429: '忙不过来，过一会儿再试',
}

/**
 * `service` is what the user calls it; without a status it can't be reached. What it says itself is told nowhere: it may
 * repeat the key.
 */
export const sayRefusal = (service: string, status?: number): string =>
  status ? service + (OF_STATUS[status] ?? '出了差错，过一会儿再试') : `连不上${service}，看看它开着没有`
