/**
 * Replaces the Feishu page on which the user authorises the assistant, and sends the user back to the app with a code.
 * The code only works in the session that has requested the link: otherwise somebody could pass the link on, and get
 * access to another person's Feishu account.
 */
import { randomBytes, randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { html } from 'hono/html'
import { sign, verify } from 'hono/jwt'
import { consentPage } from '../accounts/consentPage.ts'
import { ApiError } from '../http/errors.ts'
import { asText, readBody, readForm } from '../http/readRequest.ts'
import { THIS_COMPUTER } from '../http/requestGuard.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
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

/** Whether a signed ticket is part of the link to the Feishu page, or is the code that this page sends back. */
type Use = 'feishu' | 'feishu-agreed'

interface Ticket {
  sub: string
  /** Not called `sid`: with that field, the link would work as a sign-in token. */
  session: string
  jti: string
  /**
   * The origin of the app's pages, or empty when this server also serves the app. Missing for the phone app, which is
   * opened by a link of its own.
   */
  origin?: string
  /** The existing connection that is authorised again. */
  connectionId?: string
}

const expiry = () => Math.floor(Date.now() / 1000) + LINK_SECONDS

async function readTicket(world: World, use: Use, text: unknown): Promise<Ticket> {
  const ticket = await verify(asText(text), world.signingKey, 'HS256').catch(() => undefined)
  if (ticket?.use !== use) throw ended()
  return ticket as unknown as Ticket
}

const ended = () => new ApiError(400, '授权链接已失效，请回到岚汐记重试', 'FEISHU_LINK_ENDED')

export const feishuSessionRoutes = (world: World) =>
  new Hono<SignedIn>()
    .post('/connectors/feishu/oauth/start', async (c) => {
      const { native, connectionId } = await readBody(c)
      if (connectionId) findOwn(connectionsOf(world), c.var.userId, asText(connectionId), '连接')
      // The code will be sent to the page's origin. Only pages on this computer are accepted, because a client could name
      // a foreign website.
      const origin = c.req.header('Origin') ?? ''
      const ticket = {
        use: 'feishu' satisfies Use,
        sub: c.var.userId,
        session: c.var.sessionId,
        jti: randomUUID(),
        exp: expiry(),
        ...(!native && { origin: THIS_COMPUTER.test(origin) ? origin : '' }),
        ...(!!connectionId && { connectionId }),
      }
      const url = `${new URL(c.req.url).origin}/api${PATH}?ticket=${await sign(ticket, world.signingKey, 'HS256')}`
      return c.json({ url, appLink: url, expiresIn: LINK_SECONDS })
    })
    .post('/connectors/feishu/oauth/finish', async (c) => {
      const ticket = await readTicket(world, 'feishu-agreed', (await readBody(c)).code)
      if (ticket.sub !== c.var.userId || ticket.session !== c.var.sessionId) throw ended()
      connect(world, ticket)
      return c.json({ message: 'ok' })
    })

export function feishuPage(world: World) {
  const used = new Set<string>()
  const readLink = async (text: string | undefined): Promise<Ticket> => {
    const ticket = await readTicket(world, 'feishu', text)
    if (used.has(ticket.jti)) throw ended()
    return ticket
  }
  return new Hono()
    .get(PATH, async (c) => {
      await readLink(c.req.query('ticket'))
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
      const ticket = await readLink(c.req.query('ticket'))
      const chosen = (await readForm(c)).get('result')
      const result = OUTCOMES.find(([outcome]) => outcome === chosen)?.[0] ?? 'failed'
      used.add(ticket.jti)
      const agreed = { ...ticket, use: 'feishu-agreed' satisfies Use, exp: expiry() }
      const code = result === 'connected' ? `&code=${await sign(agreed, world.signingKey, 'HS256')}` : ''
      return c.redirect(
        ticket.origin !== undefined
          ? `${ticket.origin}/p/connectors?feishuAuth=${result}${code}`
          : `velmorine://connector/feishu?result=${result}${code}`,
        303,
      )
    })
}

/**
 * Adds the connection, or renews the existing one. The app may repeat the request after a lost response: the ticket's
 * `jti` serves as the `clientId`, so that no second connection is added.
 */
function connect(world: World, { sub: userId, jti: clientId, connectionId }: Ticket): void {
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
  insertOnce(table, userId, { clientId, vendor: 'feishu', name, enabled: true, ...authorised })
}
