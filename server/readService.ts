/** Something that a service does for this server, set by three variables such as MODEL_URL, MODEL_NAME and MODEL_KEY. */
export interface Service {
  url: string
  name: string
  key?: string
}

const isAddress = (url: string): boolean => /^https?:/.test(url) && URL.canParse(url)
const withoutEnd = (url: string): string => url.replace(/\/+$/, '')

/** Ends the start where one of the first two is missing. */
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
