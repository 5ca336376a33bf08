/**
 * The sign-in with WeChat. This server isn't connected with WeChat, so it shows a page of its own, where the user
 * enters a nickname. The account is found by a cookie of the browser, not by the nickname: otherwise anybody could sign
 * in with the nickname of another user.
 */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import { html } from 'hono/html'
import { sign, verify } from 'hono/jwt'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody, readForm } from '../http/readRequest.ts'
import { requireUser, type SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { accountsOf, publicAccount, type Account } from './accounts.ts'
import { bindPhone, checkPassword, findOrCreateByPhone, readInviter, signInAnswer } from './auth.ts'
import { consentPage } from './consentPage.ts'
import { useSmsCode } from './smsCodes.ts'

interface Person {
  wechatId: string
  wechatNickname: string
}
const TICKET_SECONDS = 600
const COOKIE = 'wechat-stand-in'

export function wechatRoutes(world: World) {
  const accounts = accountsOf(world)
  const codes = new Map<string, Person>()
  const usedTickets = new Set<string>()
  const routes = new Hono<SignedIn>()

  const takeCode = (code: unknown): Person => {
    const person = codes.get(asText(code))
    if (!person) throw new ApiError(400, '微信授权已失效，请重试', 'WECHAT_CODE_INVALID')
    codes.delete(asText(code))
    return person
  }
  // After signing in with WeChat, a new user has to enter a phone number. Until then, the app keeps a ticket with the
  // user's WeChat id. The server signs this ticket, so that nobody can sign in with the WeChat id of another user.
  const readTicket = async (ticket: unknown): Promise<Person> => {
    const person = await verify(asText(ticket), world.signingKey, 'HS256').catch(() => undefined)
    if (person?.use !== 'wechat' || usedTickets.has(asText(ticket)))
      throw new ApiError(400, '微信授权已失效，请重试', 'WECHAT_TICKET_INVALID')
    return { wechatId: asText(person.wechatId), wechatNickname: asText(person.wechatNickname) }
  }
  const bind = (account: Account, person: Person) => {
    const holder = accounts.byWechat(person.wechatId)
    if ((holder && holder.id !== account.id) || (account.wechatId && account.wechatId !== person.wechatId))
      throw new ApiError(409, '该微信或账号已有绑定', 'WECHAT_TAKEN')
    return accounts.update(account, person)
  }
  /**
   * Binds the verified number if the account has none, for example after the user has unbound it. A number that was
   * bound meanwhile stays.
   */
  const withPhone = (own: Account, phone: string) => (own.phone ? own : bindPhone(world, own, phone))

  routes.get('/web-app-id', (c) => c.json({ appId: '' }))
  for (const path of ['/auth', '/web-auth'])
    routes.get(path, (c) => {
      const redirectUri = readReturnAddress(c)
      const query = new URLSearchParams({ redirectUri, state: randomUUID() })
      return c.json({ url: `${new URL(c.req.url).origin}/api/wechat/agree?${query.toString()}` })
    })
  routes.get('/agree', (c) => {
    readReturnAddress(c)
    return c.html(
      consentPage(
        '微信',
        '你的昵称是什么？',
        html`<form method="post">
          <p>这台服务器没有接上微信，由这一页代替：昵称自己填，以后在这个浏览器里就这样登录。</p>
          <label>昵称 <input name="nickname" maxlength="20" required /></label>
          <p><button>继续</button></p>
        </form>`,
      ),
    )
  })
  routes.post('/agree', async (c) => {
    const address = new URL(readReturnAddress(c))
    const wechatId = getCookie(c, COOKIE) ?? randomUUID()
    setCookie(c, COOKIE, wechatId, { path: '/api/wechat', httpOnly: true, sameSite: 'Lax', maxAge: 365 * 24 * 3600 })
    const code = randomUUID()
    const nickname = asText((await readForm(c)).get('nickname')).slice(0, 20)
    codes.set(code, { wechatId, wechatNickname: nickname || '微信用户' })
    address.searchParams.set('code', code)
    address.searchParams.set('state', c.req.query('state') ?? '')
    return c.redirect(address.href, 303)
  })

  routes.get('/login', async (c) => {
    const person = takeCode(c.req.query('code'))
    const account = accounts.byWechat(person.wechatId)
    if (account?.phone) return c.json(await signInAnswer(world, account))
    const exp = Math.floor(Date.now() / 1000) + TICKET_SECONDS
    const ticket = await sign({ ...person, use: 'wechat', jti: randomUUID(), exp }, world.signingKey, 'HS256')
    return c.json({ needBindPhone: true, wechatInfo: { ticket, nickname: person.wechatNickname, avatar: '' } })
  })
  routes.post('/bind-phone', async (c) => {
    const { phone, code, ticket, inviteCode } = await readBody(c)
    // The ticket is checked first and used up last, so that a mistyped SMS code doesn't send the user back to WeChat.
    const person = await readTicket(ticket)
    readInviter(world, inviteCode)
    const proven = useSmsCode(world, phone, code)
    const own = accounts.byWechat(person.wechatId)
    const account = own ? withPhone(own, proven) : bind(findOrCreateByPhone(world, proven, inviteCode), person)
    usedTickets.add(asText(ticket))
    return c.json(await signInAnswer(world, account))
  })
  routes.post('/login-and-bind', async (c) => {
    const { username, password, ticket } = await readBody(c)
    const owner = await checkPassword(world, username, password)
    const account = bind(owner, await readTicket(ticket))
    usedTickets.add(asText(ticket))
    return c.json(await signInAnswer(world, account))
  })
  return { routes, takeCode, bind }
}

/** Binds WeChat to a signed-in account, or unbinds it. Mounted under "/auth". */
export function wechatBindingRoutes(world: World, { takeCode, bind }: ReturnType<typeof wechatRoutes>) {
  const accounts = accountsOf(world)
  return new Hono<SignedIn>()
    .post('/bind-wechat', requireUser(world), async (c) => {
      const person = takeCode((await readBody(c)).code)
      return c.json(publicAccount(bind(accounts.find(c.var.userId)!, person)))
    })
    .delete('/unbind-wechat', requireUser(world), (c) => {
      const account = accounts.find(c.var.userId)!
      if (!account.phone && !account.password) throw badRequest('请先绑定手机号，否则将无法登录')
      const nobody = { wechatId: undefined, wechatNickname: undefined, wechatAvatar: undefined }
      return c.json(publicAccount(accounts.update(account, nobody)))
    })
}

/**
 * The app's pages that accept a code. Other pages may show a stranger's content, which could read the code in the URL.
 */
const CALLBACKS = ['/login', '/auth/wechat/callback', '/profile/security/wechat-callback']

/**
 * Codes are only sent to this computer, or to the host name under which a proxy serves the app. Anything else could be
 * an attacker's link.
 */
function readReturnAddress(c: Context): string {
  const text = c.req.query('redirectUri') ?? ''
  const address = URL.canParse(text) ? new URL(text) : undefined
  const hosts = ['127.0.0.1', 'localhost', new URL(c.req.url).hostname]
  const isOwn = address && /^https?:$/.test(address.protocol) && hosts.includes(address.hostname)
  if (!isOwn || !CALLBACKS.includes(address.pathname + address.search)) throw badRequest('回调地址不正确')
  return address.href
}
