import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { prepareUser, today } from './signIn'

/** Pages that no other journey looks at in this way. */
const PAGES = ['/notes?seg=finance', '/goals?seg=habits', '/groups', '/workout', '/assessment', '/membership/credits']

test('names, roles and contrast are sound on the pages of all features @phone', async ({ page }) => {
  test.slow() // axe reads every element of many pages
  const user = await prepareUser(page)
  await user.post('/habits', { name: '沿江慢跑' })
  const goal = await user.post('/goals', { title: '读完十二本书' })
  await user.post('/groups', { name: '周末爬山', type: 'free' })
  await user.post('/finance/records', { type: 'expense', amount: 18, category: '餐饮', date: today() })
  await page.goto('/profile')
  const found: string[] = []
  const look = async (place: string) => {
    const axe = new AxeBuilder({ page }).exclude('[data-page][inert]').withTags(['wcag2a', 'wcag2aa'])
    const { violations } = await axe.disableRules('meta-viewport').analyze()
    for (const { id, impact, nodes } of violations)
      if (impact === 'serious' || impact === 'critical') found.push(`${place} ${id}: ${nodes[0]!.html}`)
  }
  for (const path of PAGES) {
    // Starting the app anew for each would take most of the time.
    await page.evaluate((next) => history.pushState(null, '', next), path)
    await expect(page.locator('[data-page]:not([inert]) h1, [data-page]:not([inert]) h2').first()).toBeVisible()
    await look(path)
  }
  const opened = [
    ['/goals?seg=habits', '灵感', 'dialog'],
    [`/goal-detail?id=${goal.id}`, '更多操作', 'menu'],
  ] as const
  for (const [path, name, role] of opened) {
    await page.evaluate((next) => history.pushState(null, '', next), path)
    await page.getByRole('button', { name, exact: true }).click()
    await expect(page.getByRole(role)).toBeVisible()
    await look(`${path} ${name}`)
    await page.keyboard.press('Escape')
    await expect(page.getByRole(role)).toBeHidden()
  }
  expect(found).toEqual([])
})
