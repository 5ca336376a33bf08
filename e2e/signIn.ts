import { randomInt } from 'node:crypto'
import AxeBuilder from '@axe-core/playwright'
import { expect, type Locator, type Page } from '@playwright/test'

/**
 * A journey is quick when it opens few pages and clicks only on what it is about. The records that it begins with come
 * by request: `const user = await prepareUser(page)`, `await user.post('/todos', { title, date: today() })`, then
 * `await page.goto('/todos')`. It is steady when it waits for what the user sees and for nothing that soon passes, and
 * for the answer to a write before it reloads. Unless width matters to it, its title ends with `@phone` or `@desktop`.
 */

/** A number that no other journey uses. */
export const newPhone = (): string => `137${String(randomInt(1e8)).padStart(8, '0')}`

/** The device's day, as records have it. */
export const today = (): string => new Date().toLocaleDateString('sv')

export type Upload = { name: string; mimeType: string; buffer: Buffer }

/** What a user has at the server, without the app: also while its link is cut, as another device. */
export interface AtServer {
  get: <T>(path: string) => Promise<T>
  post: <T = { id: string }>(path: string, data: object) => Promise<T>
  put: (path: string, data: object) => Promise<unknown>
  patch: (path: string, data: object) => Promise<unknown>
  delete: (path: string) => Promise<unknown>
  upload: (path: string, file: Upload) => Promise<{ id: string }>
}

interface Start {
  /**
   * The home's last picture lies over the page until that has come to rest, and each word is found twice. Without this
   * it never shows.
   */
  withPicture?: boolean
}

/** A user who has been here before: signed in, past the welcome. The app is not open yet. */
export async function prepareUser(page: Page, phone = newPhone(), { withPicture }: Start = {}): Promise<AtServer> {
  const answer = await page.request.post('/api/_test/sign-in', { data: { phone } })
  const { token, user } = (await answer.json()) as { token: string; user: object }
  const ask = async <T>(method: string, path: string, body: { data?: object; multipart?: { file: Upload } } = {}) => {
    const headers = { Authorization: `Bearer ${token}` }
    const reply = await page.request.fetch(`/api${path}`, { method, headers, ...body })
    expect(reply.ok(), `${method} ${path}: ${reply.status()}`).toBe(true)
    return (await reply.json()) as T
  }
  await ask('POST', '/users/me/onboarding-complete')
  if (!withPicture) await page.addInitScript(() => localStorage.removeItem('velmorine-last-home'))
  const now = Date.now()
  const session = { schema: 1, token, user, savedAt: now, lastValidatedAt: now, phoneKnown: true }
  await page.addInitScript((stored) => {
    if (sessionStorage.getItem('has-begun')) return
    sessionStorage.setItem('has-begun', '1')
    localStorage.setItem('token', stored.token)
    localStorage.setItem('auth_session', JSON.stringify(stored))
    localStorage.setItem('velmorine-onboarding-completed', '{"state":{"isCompleted":true},"version":0}')
  }, session)
  return {
    get: (path) => ask('GET', path),
    post: (path, data) => ask('POST', path, { data }),
    put: (path, data) => ask('PUT', path, { data }),
    patch: (path, data) => ask('PATCH', path, { data }),
    delete: (path) => ask('DELETE', path),
    upload: (path, file) => ask('POST', path, { multipart: { file } }),
  }
}

/** The same, with the app open. */
export async function signIn(page: Page, path = '/', phone = newPhone(), start?: Start): Promise<AtServer> {
  const user = await prepareUser(page, phone, start)
  await page.goto(path)
  return user
}

/** What the server sends to a phone. The page asks for it, and goes on before the server has heard it. */
export async function receiveCode(page: Page, phone: string): Promise<string> {
  let code = ''
  const read = async () => {
    const answer = await page.request.get(`/api/_test/sms-code?phone=${phone}`)
    ;({ code } = (await answer.json()) as { code: string })
    return code
  }
  await expect.poll(read).toBeTruthy()
  return code
}

/** A new user, on the page that asks who they are. */
export async function signInByCode(page: Page): Promise<void> {
  const phone = newPhone()
  await page.getByPlaceholder('输入手机号').fill(phone)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('button', { name: '获取验证码' })).toBeHidden()
  const code = await receiveCode(page, phone)
  await page.getByLabel('第 1 位').click()
  await page.keyboard.type(code)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await page.getByRole('button', { name: '先逛逛' }).click()
}

/** Opens the private space for the first time, with the PIN 123456. The account has the password "Password1". */
export async function setUpVault(page: Page) {
  await page.goto('/private')
  await page.getByPlaceholder('登录密码').fill('Password1')
  await page.keyboard.press('Enter')
  await page.getByLabel('设置密码').fill('123456')
  await page.getByLabel('再次输入').fill('123456')
  await page.getByRole('button', { name: '继续' }).click()
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '进入隐私空间' }).click()
}

/** Stops the reply. A press right after the sending belongs to that, so it is repeated until it counts. */
export async function stopReply(page: Page, press = (stop: Locator) => stop.click()): Promise<void> {
  const stop = page.getByRole('button', { name: '停止回复' })
  await expect(stop).toBeVisible()
  await expect(async () => {
    if (await stop.isVisible()) await press(stop)
    await expect(stop).toBeHidden({ timeout: 300 })
  }).toPass()
}

/** Words that are fading in or out have too little contrast: they stand at once, or are gone. */
export const endFading = (page: Page) => page.addStyleTag({ content: '* { transition: none !important }' })

/** Names, roles and contrast of all that is on view. */
export async function expectReadableByAll(page: Page): Promise<void> {
  await endFading(page)
  // Pinching is off in the phone app, whose text grows by its own setting.
  const { violations } = await new AxeBuilder({ page }).disableRules('meta-viewport').analyze()
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' | ')}`)).toEqual([])
}

/** What the app must not say while a journey runs. */
export function watchConsole(page: Page): string[] {
  const complaints: string[] = []
  page.on('pageerror', (error) => complaints.push(error.message))
  page.on('console', (message) => {
    const isRefusal = message.text().startsWith('Failed to load resource')
    if (message.type() === 'error' && !isRefusal) complaints.push(message.text())
  })
  return complaints
}
