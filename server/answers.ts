/** How the server says no, and how it reads what it is sent. */
import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { Fields } from './storage/RecordStore.ts'

export class Refusal extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    message: string,
    readonly code: string,
  ) {
    super(message)
  }
}

export const refusalBody = (message: string, code: string) => ({ error: { message, code } })

/** The disk, or the user's share of it, is full: known by the codes of files and of SQLite. */
export const isDiskFull = (failure: unknown): boolean =>
  ['ENOSPC', 'EDQUOT', 'SQLITE_FULL'].includes((failure as { code?: string } | undefined)?.code ?? '')

/** Why `what` has failed, for people; of a fault of ours the console hears more, and they hear `otherwise`. */
export function sayFailure(failure: unknown, what: string, otherwise: string): string {
  if (failure instanceof Refusal) return failure.message
  console.error(what, failure)
  return isDiskFull(failure) ? '服务器的磁盘满了，腾出空间后请重试' : otherwise
}

export const notFound = (what = '内容') => new Refusal(404, `${what}不存在`, 'NOT_FOUND')

export const badRequest = (message: string) => new Refusal(400, message, 'BAD_REQUEST')

const MOST_AT_ONCE = 10_000

/** What these fields name is always a list, whatever the call. */
const LISTS = ['ids', 'imageIds', 'items', 'keyResults', 'messageIds', 'steps', 'transcript']

/** The request's JSON object; an absent body counts as an empty one, a list that is null as absent. */
export async function readBody<T = Fields>(c: Context): Promise<Partial<T>> {
  const text = await c.req.text()
  if (!text) return {}
  let body: unknown
  try {
    body = JSON.parse(text)
  } catch {
    throw badRequest('请求内容不是有效的 JSON')
  }
  if (typeof body !== 'object' || body === null || Array.isArray(body)) throw badRequest('请求内容格式不正确')
  const fields = body as Fields
  for (const name of LISTS) {
    const list = fields[name]
    if (list === undefined) continue
    if (list === null) delete fields[name]
    // Each entry may write a record, and nobody else is answered meanwhile.
    else if (Array.isArray(list) && list.length <= MOST_AT_ONCE) fields[name] = list.filter((each) => each !== null)
    else throw badRequest('请求内容格式不正确')
  }
  return fields as Partial<T>
}

export const readForm = (c: Context): Promise<FormData> =>
  c.req.formData().catch((failure: unknown) => {
    throw failure instanceof TypeError ? badRequest('请求内容不是有效的表单') : failure
  })

export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** A whole number of the query within its bounds, or the fallback. */
export function readNumber(c: Context, name: string, fallback: number, most = 1000): number {
  const value = Number.parseInt(c.req.query(name) ?? '', 10)
  return Number.isNaN(value) ? fallback : Math.min(Math.max(value, 0), most)
}
