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

export const notFound = (what = '内容') => new Refusal(404, `${what}不存在`, 'NOT_FOUND')

export const badRequest = (message: string) => new Refusal(400, message, 'BAD_REQUEST')

/** The request's JSON object; an absent body counts as an empty one. */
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
  return body as Partial<T>
}

export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** A whole number of the query within its bounds, or the fallback. */
export function readNumber(c: Context, name: string, fallback: number, most = 1000): number {
  const value = Number.parseInt(c.req.query(name) ?? '', 10)
  return Number.isNaN(value) ? fallback : Math.min(Math.max(value, 0), most)
}
