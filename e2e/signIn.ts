import { expect, type Page } from '@playwright/test'

let phones = 0

/** A number that no other journey uses. */
export const newPhone = (): string =>
  `137${String(Date.now() % 10_000).padStart(4, '0')}${String((phones += 1)).padStart(4, '0')}`

/** A user who has been here before: signed in, past the welcome. */
export async function signIn(page: Page, path = '/', phone = newPhone()): Promise<void> {
  const answer = await page.request.post('/api/_test/sign-in', { data: { phone } })
  const { token } = (await answer.json()) as { token: string }
  await page.request.post('/api/users/me/onboarding-complete', { headers: { Authorization: `Bearer ${token}` } })
  await page.addInitScript((stored) => {
    if (sessionStorage.getItem('has-begun')) return
    sessionStorage.setItem('has-begun', '1')
    localStorage.setItem('token', stored)
    localStorage.setItem('velmorine-onboarding-completed', '{"state":{"isCompleted":true},"version":0}')
  }, token)
  await page.goto(path)
}

/** A new user, on the page that asks who they are. */
export async function signInByCode(page: Page): Promise<void> {
  const phone = newPhone()
  await page.getByPlaceholder('输入手机号').fill(phone)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('button', { name: '获取验证码' })).toBeHidden()
  const { code } = (await (await page.request.get(`/api/_test/sms-code?phone=${phone}`)).json()) as { code: string }
  await page.getByLabel('第 1 位').click()
  await page.keyboard.type(code)
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '同意并继续' }).click()
  await page.getByRole('button', { name: '先逛逛' }).click()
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
