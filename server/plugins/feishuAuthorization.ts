/** Stands in for Feishu's page, where the user lets the assistant in or not. It leads back to where it was opened. */
import { randomBytes, randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { html } from 'hono/html'
import { sign, verify } from 'hono/jwt'
import { asText, readBody, readForm, Refusal } from '../answers.ts'
import { consentPage } from '../consentPage.ts'
import { findOwn } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { connectionsOf, keepCredentials } from './connectors.ts'

const LINK_SECONDS = 300
const PATH = '/connectors/feishu/authorize'
const NAME = '飞书'

const OUTCOMES = [
  ['connected', '同意授权'],
  ['cancelled', '取消'],
  ['wrong-account', '用另一个飞书账号授权'],
  ['failed', '授权失败'],
] as const

interface Ticket {
  sub: string
  jti: string
  /** Where the app's pages stand; none for the phone app, which is opened by a link of its own. */
  origin?: string
  /** The connection that is authorised anew. */
  connectionId?: string
}

export const feishuStartRoutes = (world: World) =>
  new Hono<SignedIn>().post('/connectors/feishu/oauth/start', async (c) => {
    const { native, connectionId } = await readBody(c)
    if (connectionId) findOwn(connectionsOf(world), c.var.userId, asText(connectionId), '连接')
    const { origin } = new URL(c.req.url)
    const ticket = {
      use: 'feishu',
      sub: c.var.userId,
      jti: randomUUID(),
      exp: Math.floor(Date.now() / 1000) + LINK_SECONDS,
      ...(!native && { origin: c.req.header('Origin') ?? origin }),
      ...(!!connectionId && { connectionId }),
    }
    const url = `${origin}/api${PATH}?ticket=${await sign(ticket, world.signingKey, 'HS256')}`
    return c.json({ url, appLink: url, expiresIn: LINK_SECONDS })
  })

export function feishuPage(world: World) {
  const used = new Set<string>()
  const readTicket = async (text: string | undefined): Promise<Ticket> => {
    const ticket = await verify(text ?? '', world.signingKey, 'HS256').catch(() => undefined)
    if (ticket?.use !== 'feishu' || used.has(asText(ticket.jti)))
      throw new Refusal(400, '授权链接已失效，请回到岚汐记重试', 'FEISHU_LINK_ENDED')
    return ticket as unknown as Ticket
  }
  return new Hono()
    .get(PATH, async (c) => {
      await readTicket(c.req.query('ticket'))
      return c.html(
        consentPage(
          '飞书',
          '允许岚汐记读取你的飞书文档和日程？',
          html`<form method="post">
            ${OUTCOMES.map(([result, label]) => html`<p><button name="result" value="${result}">${label}</button></p>`)}
          </form>`,
        ),
      )
    })
    .post(PATH, async (c) => {
      const ticket = await readTicket(c.req.query('ticket'))
      const chosen = (await readForm(c)).get('result')
      const result = OUTCOMES.find(([outcome]) => outcome === chosen)?.[0] ?? 'failed'
      used.add(ticket.jti)
      if (result === 'connected') connect(world, ticket)
      return c.redirect(
        ticket.origin
          ? `${ticket.origin}/p/connectors?feishuAuth=${result}`
          : `velmorine://connector/feishu?result=${result}`,
        303,
      )
    })
}

function connect(world: World, { sub: userId, connectionId }: Ticket): void {
  const table = connectionsOf(world)
  const authorised = keepCredentials(world, { feishu_oauth: randomBytes(24).toString('base64url') })
  const known = connectionId && table.find(userId, connectionId)
  if (known) table.update(known, authorised)
  if (connectionId) return
  const names = table
    .all(userId)
    .filter(({ vendor }) => vendor === 'feishu')
    .map(({ name }) => name)
  let name = NAME
  for (let number = 2; names.includes(name); number++) name = `${NAME} ${number}`
  table.insert(userId, { vendor: 'feishu', name, enabled: true, ...authorised })
}
