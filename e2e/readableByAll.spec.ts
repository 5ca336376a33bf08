import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { prepareUser, today } from './signIn'

/** Pages that no other journey looks at in this way. */
const PAGES = ['/notes?seg=finance', '/goals?seg=habits', '/groups', '/workout', '/assessment', '/membership/credits']

test('names, roles and contrast are sound on the pages of all features @phone', async ({ page }) => {
  const user = await prepareUser(page)
  await user.post('/habits', { name: '沿江慢跑' })
  await user.post('/groups', { name: '周末爬山', type: 'free' })
  await user.post('/finance/records', { type: 'expense', amount: 18, category: '餐饮', date: today() })
  await page.goto('/profile')
  const found: string[] = []
  for (const path of PAGES) {
    // Starting the app anew for each would take most of the time.
    await page.evaluate((next) => history.pushState(null, '', next), path)
    await expect(page.locator('[data-page]:not([inert]) h1, [data-page]:not([inert]) h2').first()).toBeVisible()
    const axe = new AxeBuilder({ page }).exclude('[data-page][inert]').withTags(['wcag2a', 'wcag2aa'])
    const { violations } = await axe.disableRules('meta-viewport').analyze()
    for (const { id, impact, nodes } of violations)
      if (impact === 'serious' || impact === 'critical') found.push(`${path} ${id}: ${nodes[0]!.html}`)
  }
  expect(found).toEqual([])
})
