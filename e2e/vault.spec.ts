import { expect, test, type Page } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

const inside = '在网盘中把图片设为隐私后会显示在这里'

async function draw(page: Page, dots: number[]) {
  const grid = page.getByRole('img', { name: '图形密码' })
  await grid.scrollIntoViewIfNeeded()
  const box = (await grid.boundingBox())!
  const place = (dot: number) =>
    [box.x + (((dot % 3) + 0.5) * box.width) / 3, box.y + ((Math.floor(dot / 3) + 0.5) * box.height) / 3] as const
  await page.mouse.move(...place(dots[0]!))
  await page.mouse.down()
  for (const dot of dots.slice(1)) await page.mouse.move(...place(dot), { steps: 4 })
  await page.mouse.up()
}

test('a private space is set up, changes from PIN to pattern, and opens by its recovery code', async ({ page }) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const token = await page.evaluate(() => localStorage.getItem('token'))
  const headers = { Authorization: `Bearer ${token}` }
  await page.request.put('/api/auth/password', { headers, data: { newPassword: 'Password1' } })
  await page.goto('/private')
  await page.getByPlaceholder('登录密码').fill('Password1')
  await page.keyboard.press('Enter')
  await page.getByLabel('设置密码').fill('123456')
  await page.getByLabel('再次输入').fill('123456')
  await page.getByRole('button', { name: '继续' }).click()

  const code = (await page.getByRole('button', { name: '复制恢复码' }).innerText()).replace(/[^0-9A-Z]/g, '')
  // The user switches to another app and back, for example to save the recovery code there.
  const show = (isHidden: boolean) =>
    page.evaluate((hidden) => {
      Object.defineProperty(document, 'hidden', { configurable: true, value: hidden })
      document.dispatchEvent(new Event('visibilitychange'))
    }, isHidden)
  await show(true)
  await show(false)
  await page.getByRole('checkbox').click()
  await page.getByRole('button', { name: '进入隐私空间' }).click()
  await expect(page.getByText(inside)).toBeVisible()

  await page.getByRole('button', { name: /设置$/ }).click()
  await page.getByRole('button', { name: '设置图形密码' }).click()
  await draw(page, [0, 1, 2])
  await expect(page.getByRole('alert')).toHaveText('至少连接 4 个点')
  await draw(page, [0, 1, 2, 5])
  await expect(page.getByText('请再次绘制相同图案以确认')).toBeVisible()
  await draw(page, [0, 1, 2, 5])
  await expect(page.getByText('当前：图形密码')).toBeVisible()

  await show(true)
  await show(false)
  await expect(page.getByText('输入密码解锁以查看隐私文件')).toBeVisible()
  await draw(page, [0, 1, 2, 5])
  await expect(page.getByText(inside)).toBeVisible()

  await page.getByRole('button', { name: '锁定隐私空间' }).click()
  await expect(page).toHaveURL(/\/drive$/)
  await page.goto('/private')
  await page.getByRole('button', { name: '忘记密码？使用恢复码' }).click()
  await page.getByLabel('恢复码').fill(code.toLowerCase().replace(/0/g, 'o').replace(/1/g, 'l'))
  await page.getByRole('button', { name: '解锁', exact: true }).click()
  await expect(page.getByText(inside)).toBeVisible()
  expect(complaints).toEqual([])
})
