import { expect, test, type Page } from '@playwright/test'
import { drawPicture } from '../server/scenes/drawPicture'
import { expectAccessible, prepareUser, signIn, today, watchConsole } from './signIn'

const text = (page: Page) => page.getByRole('textbox', { name: '日记正文' })
const card = (page: Page, words: string) => page.getByRole('button', { name: new RegExp(`^查看.*日记：${words}`) })

test.use({ permissions: ['geolocation'], geolocation: { latitude: 31.2304, longitude: 121.4737 } })

test('a diary page that was closed in the middle of a word can be finished later @phone', async ({
  page: first,
  context,
}) => {
  await signIn(first, '/diaries')
  await first.getByRole('button', { name: '创建日记' }).click()
  await text(first).click()
  await first.keyboard.type('江面起了')
  await first.close({ runBeforeUnload: true })

  const page = await context.newPage()
  const complaints = watchConsole(page)
  await page.goto('/diaries')
  await expect(card(page, '江面起了')).toHaveCount(1)
  await page.getByRole('button', { name: '创建日记' }).click()
  await expect(text(page)).toHaveText('江面起了')
  await text(page).click()
  await page.keyboard.press('End')
  await page.keyboard.type('雾')
  // A custom mood that is replaced by one from the list must not be saved.
  await page.getByRole('button', { name: '心情' }).click()
  await page.getByRole('button', { name: '自定义' }).click()
  await page.keyboard.type('怪怪的')
  await page.getByRole('button', { name: '平静' }).click({ delay: 100 })
  await expectAccessible(page)
  await page.getByRole('button', { name: /完成|返回/ }).click()
  await expect(card(page, '江面起了雾')).toHaveCount(1)
  await expect(card(page, '江面起了雾')).toContainText('平静')
  expect(complaints).toEqual([])
})

test('a diary is read and deleted', async ({ page, isMobile }) => {
  const user = await prepareUser(page)
  await user.post('/diaries', { content: '江面起了雾', date: today() })
  await page.goto('/diaries')
  await card(page, '江面起了雾').click()
  // In a wide window the diary opens beside the list, where it can only be read.
  if (!isMobile) await page.getByRole('button', { name: '打开完整页面' }).click()
  await expect(page.getByRole('button', { name: '更多操作' })).toBeVisible()
  await expectAccessible(page)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect(page.getByText('30天内可在回收站中恢复')).toBeVisible()
  await expect(page.getByText('还没有日记')).toBeVisible()
  // In a wide window, going back must not open the deleted diary beside the list again.
  await expect(page).not.toHaveURL(/pane=/)
})

test('the jottings of a day are turned into its diary @desktop', async ({ page }) => {
  const user = await prepareUser(page)
  await user.post('/messages/text', { content: '早上江边起雾', source: 'daily_note' })
  await page.goto('/diaries')
  await page.getByRole('button', { name: '创建日记' }).click()
  await page.getByRole('button', { name: '随记', exact: true }).click()
  await page.getByRole('button', { name: '整理成日记' }).click()
  await expect(text(page)).toHaveText('早上江边起雾。')
  await page.getByRole('button', { name: '返回' }).click()
  await expect(card(page, '早上江边起雾')).toHaveCount(1)
})

test('a new diary page has the focus in its text field @desktop', async ({ page }) => {
  const user = await signIn(page, '/create-diary')
  await expect(text(page)).toBeFocused()

  // When the page loads late, the focus stays in the text field of the side pane.
  const { id } = await user.post('/diaries', { content: '江面起了雾', date: '2026-03-08' })
  const field = page.getByRole('complementary', { name: '详情面板' }).getByRole('textbox')
  await page.route(`**/api/notes/${today()}`, async (route) => {
    await field.click()
    await route.continue()
  })
  await page.goto(`/create-diary?pane=entity:diary:${id}`)
  await expect(text(page)).toBeVisible()
  await expect(field).toBeFocused()
})

test('a photo sent as a jotting joins the diary, even when the user goes on writing before it is uploaded @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  await user.post('/messages/text', { content: '早上江边起雾', source: 'daily_note' })
  await page.goto('/diaries')
  await page.getByRole('button', { name: '创建日记' }).click()
  await page.getByRole('button', { name: '随记', exact: true }).click()
  let arrive = () => undefined as void
  const isArriving = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/api/upload/image', async (route) => {
    await isArriving
    await route.continue()
  })
  const picture = { name: '江面.png', mimeType: 'image/png', buffer: Buffer.from(drawPicture()) }
  await page.getByLabel('选择文件', { exact: true }).setInputFiles(picture)
  await page.getByTestId('chat-send-button').click()
  await page.getByRole('button', { name: '日记', exact: true }).click()
  await text(page).click()
  arrive()
  await expect(page.getByRole('button', { name: /^移除/ })).toHaveCount(1)
})

test('a long list renders only the cards near the viewport, and the card being read keeps its position', async ({
  page,
  isMobile,
}) => {
  const user = await prepareUser(page)
  const days = Array.from({ length: 60 }, (_, day) => new Date(Date.now() - day * 86_400_000).toISOString())
  const words = (day: number) => `第 ${day} 天。${'江面起了雾，'.repeat(day % 9)}`
  await Promise.all(days.map((date, day) => user.post('/diaries', { content: words(day), date })))
  await page.goto('/diaries')
  const cards = page.locator('[data-slot=diary-card]')
  await cards.first().hover()
  await expect(async () => {
    // Scrolls to the very end, because the number of rendered cards is checked below. In the middle of the list, it is
    // higher.
    await page.mouse.wheel(0, 5_000)
    await expect(page.getByText('没有更多日记了')).toBeInViewport({ timeout: 300 })
  }).toPass()
  await expect(cards.filter({ hasText: '第 59 天' })).toBeVisible()
  expect(await cards.count()).toBeLessThan(45)
  if (isMobile) return

  const inMiddle = () =>
    page.evaluate(() => {
      const [column] = document.querySelector('[data-slot=diary-waterfall] > div')!.children
      const { left, width } = column!.getBoundingClientRect()
      const found = document.elementFromPoint(left + width / 2, innerHeight / 2)
      const card = found?.closest('[data-item-id]')
      return card && { id: card.id, top: Math.round(card.getBoundingClientRect().top) }
    })
  const atEnd = await inMiddle()
  await page.mouse.wheel(0, -700)
  let read = atEnd
  await expect(async () => {
    const last = read
    read = await inMiddle()
    expect(read).toBeTruthy()
    expect(read, 'the list has scrolled').not.toEqual(atEnd)
    expect(last, 'the list has stopped').toEqual(read)
  }).toPass({ intervals: [200] })
  const opened = page.locator(`[id="${read!.id}"]`)
  await opened.click()
  await expect(page.locator('[data-slot=diary-waterfall] > div > div')).toHaveCount(2)
  expect(Math.abs((await opened.boundingBox())!.y - read!.top)).toBeLessThan(3)
})

test('photos added offline survive a reload and are uploaded with their diary, in their order @phone', async ({
  page,
}) => {
  const user = await signIn(page, '/create-diary')
  await expect(text(page)).toBeVisible()
  // Imitates the phone app without a connection: its pages are on the device, and only requests to the API fail.
  await page.route('**/api/**', (route) => route.abort('internetdisconnected'))
  await text(page).click()
  await page.keyboard.type('三张照片')
  const draw = (colour: string) =>
    page.evaluate((fill) => {
      const canvas = document.createElement('canvas')
      const context = canvas.getContext('2d')!
      context.fillStyle = fill
      context.fillRect(0, 0, canvas.width, canvas.height)
      return canvas.toDataURL().split(',')[1]!
    }, colour)
  const pictures = await Promise.all(['red', 'green', 'blue'].map(draw))
  const files = pictures.map((data, at) => ({
    name: `${at}.png`,
    mimeType: 'image/png',
    buffer: Buffer.from(data, 'base64'),
  }))
  await page.locator('input[type=file]').setInputFiles(files)
  const photos = page.getByRole('img', { name: /^图片 \d$/ })
  await expect(photos).toHaveCount(3)
  await page.reload()
  await expect(photos).toHaveCount(3)
  await expect(text(page)).toHaveText('三张照片')
  await page.getByRole('button', { name: /完成|返回/ }).click()
  await expect(card(page, '三张照片')).toBeVisible()

  await page.unroute('**/api/**')
  await page.goto('/diaries')
  let images: { url: string }[] = []
  const readServer = async () => {
    const { data } = await user.get<{ data: { images: { url: string }[] }[] }>('/diaries')
    images = data[0]?.images ?? []
    return images.length
  }
  await expect.poll(readServer).toBe(3)
  const colours = await page.evaluate(
    async (urls) => {
      const read = async (url: string) => {
        const picture = await createImageBitmap(await (await fetch(url)).blob())
        const canvas = new OffscreenCanvas(1, 1).getContext('2d')!
        canvas.drawImage(picture, 0, 0)
        const [red, green, blue] = canvas.getImageData(0, 0, 1, 1).data
        return red! > 200 ? 'red' : blue! > 200 ? 'blue' : green! > 100 ? 'green' : 'none'
      }
      return Promise.all(urls.map(read))
    },
    images.map(({ url }) => url),
  )
  expect(colours).toEqual(['red', 'green', 'blue'])
})
