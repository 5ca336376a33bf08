/** The title of a web page that a message links to. */
import { Hono } from 'hono'
import { hasSent } from '../messages.ts'
import { readPage } from '../services/readPage.ts'
import { decodeEntities } from '../services/textOfPage.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

const MAX_BYTES = 256 * 1024

export function titleOfPage(html: string): string {
  const written = /<title[^<>]*>([^<]*)/i.exec(html)?.[1] ?? ''
  return decodeEntities(written).replace(/\s+/g, ' ').trim().slice(0, 200)
}

export const linkPreviewRoutes = (world: World) =>
  new Hono<SignedIn>().get('/link-preview', async (c) => {
    const url = c.req.query('url') ?? ''
    // With a model, only links that the user has sent are loaded. A malicious file or page could make the model write a
    // URL that contains the user's data, and loading it would send that data out.
    if (world.model && !hasSent(world, c.var.userId, url)) return c.json({ title: '' })
    const { html } = await readPage(url, MAX_BYTES)
    return c.json({ title: titleOfPage(html) })
  })
