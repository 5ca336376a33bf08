import { expect, test, type Page } from '@playwright/test'
import { newPhone, prepareUser, signIn, today } from './signIn'

/** Counts the todos that are stored on the device. Until they are stored, the device can't work offline. */
const countCopies = (page: Page) =>
  page.evaluate(async () => {
    // If this opened the database before the app does, it would create one without tables.
    if (!(await indexedDB.databases()).some(({ name }) => name === 'VelmorineDB')) return 0
    const opening = indexedDB.open('VelmorineDB')
    await new Promise((opened) => (opening.onsuccess = opened))
    const count = opening.result.transaction('todos').objectStore('todos').count()
    await new Promise((counted) => (count.onsuccess = counted))
    opening.result.close()
    return count.result
  })

test('changes made offline on one device, and meanwhile on another, are merged on both @desktop', async ({
  page,
  browser,
}) => {
  const phone = newPhone()
  const user = await prepareUser(page, phone)
  const { id } = await user.post('/todos', { title: '买跑鞋', date: today() })

  await page.goto('/todos')
  await expect.poll(() => countCopies(page), { timeout: 15_000 }).toBe(1)
  await expect(page.getByRole('checkbox')).toBeVisible()
  await page.context().setOffline(true)
  await page.getByRole('checkbox').click()
  await expect(page.getByRole('checkbox')).toBeChecked()
  await user.put(`/todos/${id}`, { title: '买两双跑鞋' })
  await page.context().setOffline(false)

  const showsBoth = async (each: Page) => {
    await expect(each.getByText('买两双跑鞋')).toBeVisible({ timeout: 15_000 })
    await expect(each.getByRole('checkbox')).toBeChecked()
  }
  await showsBoth(page)
  const other = await (await browser.newContext()).newPage()
  await signIn(other, '/todos', phone)
  await showsBoth(other)
  await other.context().close()
})

test('an older diary that another device has changed or deleted is up to date when the user returns to the list', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const days = Array.from({ length: 45 }, (_, at) => new Date(Date.now() - at * 86_400_000).toISOString())
  const ids: string[] = []
  for (const [at, date] of days.entries())
    ids.push((await user.post('/diaries', { content: `第 ${at} 天的海`, date })).id)
  await page.goto('/diaries')
  const oldest = page.getByText('第 44 天的海')
  // More of the list loads when its end is near.
  await expect(async () => {
    await page
      .getByText(/天的海/)
      .last()
      .scrollIntoViewIfNeeded()
    await expect(oldest).toBeVisible({ timeout: 500 })
  }).toPass()
  await oldest.scrollIntoViewIfNeeded()
  await user.put(`/diaries/${ids[44]}`, { content: '那天起了大雾' })
  await user.delete(`/diaries/${ids[43]}`)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
  await expect(page.getByText('那天起了大雾')).toBeInViewport()
  await expect(page.getByText('第 43 天的海')).toHaveCount(0)
})
