import { randomInt } from 'node:crypto'
import AxeBuilder from '@axe-core/playwright'
import { expect, type Locator, type Page } from '@playwright/test'

/**
 * How to write a browser test:
 *
 * - Create the records by request, because clicks are slow: `const user = await prepareUser(page)`, then
 *   `await user.post('/todos', { title, date: today() })`, then `await page.goto('/todos')`.
 * - Wait for what the user sees, but not for something that soon disappears.
 * - Before you reload the page, wait until the server has answered the last write.
 * - End the title with `@phone` or `@desktop` to run the test at one width only. Without a tag, it runs at both.
 */

/** Returns a random phone number, so that every test has an account of its own. */
export const newPhone = (): string => `137${String(randomInt(1e8)).padStart(8, '0')}`

/** Today's date on this device, in the format that the records have. */
export const today = (): string => new Date().toLocaleDateString('sv')

export type Upload = { name: string; mimeType: string; buffer: Buffer }

/**
 * Sends requests to the server as this user, without the app. This also works while the page is offline, like another
 * device of the user.
 */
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
   * Until the home page has rendered, the app shows a saved picture of it, and locators find each text twice. Without
   * this option the picture is never shown.
   */
  withPicture?: boolean
}

/** Creates a user who is signed in and has finished the onboarding. The app is not opened yet. */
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

/** Creates a user as `prepareUser` does, and opens the app. */
export async function signIn(page: Page, path = '/', phone = newPhone(), start?: Start): Promise<AtServer> {
  const user = await prepareUser(page, phone, start)
  await page.goto(path)
  return user
}

/** Waits until the server has sent a sign-in code to the phone, and returns the code. */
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

/** Signs in as a new user, and skips the onboarding. The page must show the sign-in form. */
export async function signInByCode(page: Page): Promise<void> {
  await enterCode(page, newPhone())
  await page.getByRole('button', { name: '先逛逛' }).click()
}

/** Fills in the sign-in form, and sends it. */
export async function enterCode(page: Page, phone: string): Promise<void> {
  await page.getByPlaceholder('输入手机号').fill(phone)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('button', { name: '获取验证码' })).toBeHidden()
  const code = await receiveCode(page, phone)
  await page.getByLabel('第 1 位').click()
  await page.keyboard.type(code)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
}

/** Sets up the private space with the PIN 123456, and unlocks it. The account must have the password "Password1". */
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

/** Stops the reply. The app ignores a press right after sending, so this repeats it until the reply has stopped. */
export async function stopReply(page: Page, press = (stop: Locator) => stop.click()): Promise<void> {
  const stop = page.getByRole('button', { name: '停止回复' })
  await expect(stop).toBeVisible()
  await expect(async () => {
    if (await stop.isVisible()) await press(stop)
    await expect(stop).toBeHidden({ timeout: 300 })
  }).toPass()
}

/** Switches transitions off, because texts that are fading in or out fail the contrast check. */
export const endFading = (page: Page) => page.addStyleTag({ content: '* { transition: none !important }' })

/** Checks everything on the page for accessibility: names, roles and contrast. */
export async function expectAccessible(page: Page): Promise<void> {
  await endFading(page)
  // The rule `meta-viewport` reports pages that disable pinch zoom. The phone app disables it, but has a setting for
  // the font size instead.
  const { violations } = await new AxeBuilder({ page }).disableRules('meta-viewport').analyze()
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' | ')}`)).toEqual([])
}

/** Collects the errors in the console of the page. The list must be empty at the end of a test. */
export function watchConsole(page: Page): string[] {
  const complaints: string[] = []
  page.on('pageerror', (error) => complaints.push(error.message))
  page.on('console', (message) => {
    const isRefusal = message.text().startsWith('Failed to load resource')
    if (message.type() === 'error' && !isRefusal) complaints.push(message.text())
  })
  return complaints
}
