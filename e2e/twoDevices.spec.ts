import { readFileSync } from 'node:fs'
import { expect, test, type Locator, type Page } from '@playwright/test'
import { newPhone, prepareUser, signIn, today } from './signIn'

const PICTURE = readFileSync('public/icon-192.png')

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

/** Everything on the screen is loaded again when the user returns to the app. */
const returnToApp = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event('focus')))

test('the photo in view keeps its position when another device adds photos to the album and deletes others', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const add = (name: string) => user.upload('/upload/image', { name, mimeType: 'image/png', buffer: PICTURE })
  const ids: string[] = []
  for (let at = 0; at < 16; at++) ids.push((await add(`${at}.png`)).id)
  await page.goto('/album')
  const photo = page.getByRole('button', { name: '查看图片 7.png' })
  await photo.evaluate((element) => element.scrollIntoView())
  const { y } = (await photo.boundingBox())!
  for (const id of ids.slice(-4)) await user.delete(`/upload/${id}?hard=true`)
  for (const name of ['新一.png', '新二.png']) await add(name)
  await returnToApp(page)
  await expect(page.getByText('共 14 张照片')).toBeAttached()
  expect((await photo.boundingBox())!.y).toBeCloseTo(y, 0)
})

test('an open photo, document or video closes when the user returns after deleting it on another device', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const text = { name: '信.txt', mimeType: 'text/plain', buffer: Buffer.from('江边见') }
  const photo = await user.upload('/upload/image', { name: '海.png', mimeType: 'image/png', buffer: PICTURE })
  const letter = await user.upload('/upload/file', text)
  const video = await user.upload('/upload/video', { ...text, name: '潮.mp4', mimeType: 'video/mp4' })
  const expectToClose = async ({ id }: { id: string }, opened: Locator) => {
    // The app only closes a file that the server knew when it was opened.
    await page.waitForResponse((answer) => answer.url().endsWith(`/upload/files/${id}`) && answer.ok())
    await expect(opened).toBeVisible()
    await user.delete(`/upload/${id}?hard=true`)
    await returnToApp(page)
    await expect(opened).toBeHidden()
  }
  await page.goto('/album')
  void page.getByRole('button', { name: '查看图片 海.png' }).click()
  await expectToClose(photo, page.getByRole('button', { name: '关闭图片查看器' }))
  await page.goto('/drive?tab=files')
  void page
    .getByRole('button', { name: /^信.txt/ })
    .first()
    .click()
  await expectToClose(letter, page.getByText('江边见'))
  void page.goto(`/drive?tab=videos&fileId=${video.id}&filename=潮.mp4`)
  await expectToClose(video, page.getByRole('dialog', { name: '潮.mp4' }))
})
