import { randomInt } from 'node:crypto'
import sharp from 'sharp'

/** A user who has used the app for years. */
export interface Person {
  /** A script that signs the user in. It must run before the app's own scripts. */
  begin: string
  /** Adds records to a table of the server. To make a record look old, set its `createdAt`. */
  keep: (table: string, records: readonly object[]) => Promise<unknown>
  /** Uploads photos like those of a phone. Returns their ids. */
  takePhotos: (count: number) => Promise<string[]>
}

const DAY_MS = 86_400_000

/** The time `days` ago, in the format of the server. */
export const daysAgo = (days: number): string => new Date(Date.now() - days * DAY_MS).toISOString()

const DIFFERENT_PHOTOS = 12

export async function createPerson(server: string): Promise<Person> {
  const phone = `136${String(randomInt(1e8)).padStart(8, '0')}`
  const headers: Record<string, string> = {}
  const ask = async <T>(path: string, body: object): Promise<T> => {
    const isForm = body instanceof FormData
    const answer = await fetch(`${server}/api${path}`, {
      method: 'POST',
      headers: { ...headers, ...(!isForm && { 'Content-Type': 'application/json' }) },
      body: isForm ? body : JSON.stringify(body),
    })
    if (!answer.ok) throw new Error(`${path}: ${answer.status} ${await answer.text()}`)
    return (await answer.json()) as T
  }
  const { token } = await ask<{ token: string }>('/_test/sign-in', { phone })
  headers.Authorization = `Bearer ${token}`
  await ask('/users/me/onboarding-complete', {})
  const stored = { token, 'velmorine-onboarding-completed': '{"state":{"isCompleted":true},"version":0}' }
  return {
    begin: `Object.assign(localStorage, ${JSON.stringify(stored)})`,
    keep: (table, records) => ask('/_test/records', { phone, table, records }),
    async takePhotos(count) {
      const photos = await Promise.all(Array.from({ length: DIFFERENT_PHOTOS }, takePhoto))
      const ids: string[] = []
      for (let at = 0; at < count; at += 1) {
        const form = new FormData()
        form.append('file', new File([photos[at % DIFFERENT_PHOTOS]!], `照片${at}.jpg`, { type: 'image/jpeg' }))
        ids.push((await ask<{ id: string }>('/upload/image', form)).id)
      }
      return ids
    },
  }
}

/** Adds the records of five years. Each diary has a photo. */
export async function addFiveYears({ keep, takePhotos }: Person): Promise<void> {
  const photos = await takePhotos(DIFFERENT_PHOTOS)
  const each = <T>(count: number, make: (at: number, date: string) => T) =>
    Array.from({ length: count }, (_, at) => make(at, daysAgo(5 * 365 * (1 - at / count))))
  await keep(
    'diaries',
    each(2_500, (at, date) => ({
      content: `第 ${at} 天，去海边走了走，风很大，浪也很大。`.repeat(1 + (at % 5)),
      tags: at % 3 ? [] : ['海边'],
      imageIds: [photos[at % DIFFERENT_PHOTOS]],
      relatedGoalIds: [],
      date,
      createdAt: date,
    })),
  )
  await keep(
    'todos',
    each(6_000, (at, date) => ({
      title: `第 ${at} 件事`,
      date: date.slice(0, 10),
      completed: true,
      completedAt: date,
    })),
  )
  await keep(
    'messages',
    each(15_000, (at, date) => ({
      role: at % 2 ? 'assistant' : 'user',
      source: 'chat',
      sessionId: null,
      type: 'text',
      content: `第 ${at} 句话`,
      timestamp: date,
      createdAt: date,
    })),
  )
}

/**
 * Returns a random picture that takes as much space and time to decode as a photo of a phone. A picture in one colour
 * would be much faster.
 */
async function takePhoto(): Promise<Uint8Array<ArrayBuffer>> {
  const [width, height] = [750, 562]
  const layer = async (shape: number, sigma: number) => {
    const noise = { type: 'gaussian' as const, mean: 128, sigma }
    const size = { width: Math.ceil(width / shape), height: Math.ceil(height / shape) }
    const dots = await sharp({ create: { ...size, channels: 3, background: '#000', noise } })
      .png()
      .toBuffer()
    return sharp(dots).resize(width, height, { fit: 'fill' }).png().toBuffer()
  }
  const [shapes, smaller, grain] = await Promise.all([layer(75, 70), layer(8, 50), layer(2, 22)])
  const picture = await sharp(shapes)
    .composite([smaller!, grain!].map((input) => ({ input, blend: 'soft-light' })))
    .png()
    .toBuffer()
  return new Uint8Array(await sharp(picture).resize(3000, 2250, { fit: 'fill' }).jpeg().toBuffer())
}
