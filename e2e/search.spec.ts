import { expect, test } from '@playwright/test'
import { prepareUser, today, watchConsole } from './signIn'

test('a search finds todos, jottings and diaries, also offline; the daily digest appears when it is ready @phone', async ({
  page,
  context,
}) => {
  const complaints = watchConsole(page)
  const user = await prepareUser(page)
  await user.post('/todos', { title: '去江边拍照', date: today() })
  await user.post('/messages/text', { source: 'daily_note', content: '江边起风了' })
  await user.post('/diaries', { content: `${'一早起了雾，'.repeat(60)}后来在江边坐下`, date: today() })
  await page.goto('/search')
  const box = page.getByRole('search').getByRole('textbox')
  await box.fill('江边')
  await box.press('Enter')
  await expect(page.getByRole('button', { name: /去江边拍照/ })).toBeVisible()
  // For a long text, the result shows the part that matches.
  await expect(page.getByRole('button', { name: /后来在江边坐下/ }).locator('mark')).toBeInViewport()
  await page.getByRole('button', { name: '清空搜索' }).click()
  await context.setOffline(true)
  await page.getByRole('button', { name: '江边', exact: true }).click()
  await expect(page.getByRole('button', { name: /去江边拍照/ })).toBeVisible()
  await context.setOffline(false)
  await page.getByRole('button', { name: /去江边拍照/ }).click()
  await expect(page).not.toHaveURL(/search/)
  await page.goBack()
  // The result opens the jottings, although the user last looked at another tab of the page.
  await page.evaluate(() => localStorage.setItem('velmorine:segment:memory', 'diary'))
  await page.getByRole('button', { name: /江边起风了/ }).click()
  await expect(page.locator('[data-message-id]').filter({ hasText: '江边起风了' })).toBeVisible()

  await page.goto('/daily-digest')
  await page.getByRole('button', { name: '现在生成一份' }).click()
  await expect(page.getByRole('heading', { name: /^为你挑了/ })).toBeVisible({ timeout: 20_000 })
  expect(complaints).toEqual([])
})
