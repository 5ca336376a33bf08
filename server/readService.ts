/** Something that a service does for this server, set by three variables such as MODEL_URL, MODEL_NAME and MODEL_KEY. */
export interface Service {
  url: string
  name: string
  key?: string
}

/** Ends the start where one of the first two is missing. */
export function readService(prefix: string, what: string): Service | undefined {
  const { [`${prefix}_URL`]: url, [`${prefix}_NAME`]: name, [`${prefix}_KEY`]: key } = process.env
  if (!url && !name) return undefined
  if (name && url && /^https?:/.test(url) && URL.canParse(url)) return { url: url.replace(/\/+$/, ''), name, key }
  console.log(`${what}用不了：${prefix}_URL（http 开头的地址）和 ${prefix}_NAME 要一起设。`)
  process.exit(1)
}
