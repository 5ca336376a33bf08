/** Reads and checks what a request brings: its JSON, its form, the numbers in its query. */
import type { Context } from 'hono'
import type { Fields } from '../storage/RecordStore.ts'
import { badRequest } from './errors.ts'

const MAX_LIST_LENGTH = 10_000

/** Fields with these names are lists in every request. */
const LISTS = ['ids', 'imageIds', 'items', 'keyResults', 'messageIds', 'steps', 'transcript']

/** The request's JSON object. An empty body counts as `{}`, and a list that is `null` counts as absent. */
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
    // Each entry may write a record, and the server answers no other request while it does that, so the length is
    // limited.
    else if (Array.isArray(list) && list.length <= MAX_LIST_LENGTH) fields[name] = list.filter((each) => each !== null)
    else throw badRequest('请求内容格式不正确')
  }
  return fields as Partial<T>
}

export const readForm = (c: Context): Promise<FormData> =>
  c.req.formData().catch((failure: unknown) => {
    throw failure instanceof TypeError ? badRequest('请求内容不是有效的表单') : failure
  })

export const asText = (value: unknown): string => (typeof value === 'string' ? value : '')

/** A whole number from the query, clamped to 0 … `most`. Without a valid number, `fallback`. */
export function readNumber(c: Context, name: string, fallback: number, most = 1000): number {
  const value = Number.parseInt(c.req.query(name) ?? '', 10)
  return Number.isNaN(value) ? fallback : Math.min(Math.max(value, 0), most)
}
