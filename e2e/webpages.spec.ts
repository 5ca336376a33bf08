import { expect, test, type Page } from '@playwright/test'
import { prepareUser, signIn } from './signIn'

/** Lets the assistant create a web page, opens it, and returns the frame that shows it. */
async function openPage(page: Page, kind: string) {
  await page.locator('textarea').first().fill(`#card ${kind}`)
  await page.getByTestId('chat-send-button').click()
  const headers = { Authorization: `Bearer ${await page.evaluate(() => localStorage.getItem('token'))}` }
  const made = async () => (await (await page.request.get('/api/pages', { headers })).json()) as { token: string }[]
  await expect.poll(made).toHaveLength(1)
  const [{ token }] = (await made()) as [{ token: string }]
  await page.goto(`/pages?token=${token}`)
  return page.frameLocator('iframe').frameLocator('iframe')
}

test('links to a heading scroll within the web page, and one step back leaves it', async ({ page }) => {
  await signIn(page)
  const shown = await openPage(page, 'webpage-links')
  await expect(shown.getByRole('img', { name: '海边' })).toHaveJSProperty('naturalWidth', 480)
  await shown.getByRole('link', { name: '第 3 天：返程' }).click()
  await expect(shown.getByRole('heading', { name: '第 3 天：返程' })).toBeInViewport()
  await shown.getByRole('link', { name: '别处的网站' }).click()
  await expect(shown.getByRole('link', { name: '别处的网站' })).toBeInViewport()
  await page.goBack()
  await expect(page).toHaveURL('/')
})

test('a web page runs its scripts, but reaches neither the app nor another site @phone', async ({ page }) => {
  const asked: string[] = []
  await page.route(/example\.com/, (route) => {
    asked.push(route.request().url())
    return route.fulfill({ body: '请重新登录' })
  })
  await signIn(page)
  const address = /\/pages\?token=/
  const shown = await openPage(page, 'webpage-script')
  await expect(shown.getByRole('listitem')).toHaveText(['读取登录：不能', '读取外面的页面：不能', '打开窗口：不能'])
  const greeting = page.waitForEvent('dialog')
  const greet = shown.getByRole('button', { name: '问好' }).click()
  await (await greeting).accept()
  await greet
  await shown.getByRole('link', { name: '到最后' }).click()
  await expect(shown.getByText('最后一行')).toBeInViewport()
  await shown.getByRole('button', { name: '带走整个窗口' }).click()
  await shown.getByRole('button', { name: '去别处' }).click()
  await expect(shown.getByRole('button', { name: '去别处' })).toBeHidden()
  expect(asked).toEqual([])
  await expect(page).toHaveURL(address)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '刷新网页' }).click()
  await expect(shown.getByRole('button', { name: '问好' })).toBeVisible()
  expect(await page.evaluate(() => localStorage.getItem('token'))).toBeTruthy()
})

test('a web page in the drive opens from a message that refers to it @phone', async ({ page }) => {
  const user = await prepareUser(page)
  const file = { name: '行程.html', mimeType: 'text/html', buffer: Buffer.from('<!doctype html><h1>清明回家</h1>') }
  await user.upload('/upload/file', file)
  const [{ id: fileId }] = await user.get<[{ id: string }]>('/pages')
  const references = [{ fileId, type: 'webpage', filename: '行程' }]
  await user.post('/messages/text', { content: '看看这个网页', references })
  await page.goto('/')
  await page.getByRole('button', { name: '行程 网盘 · 网页' }).click()
  const shown = page.frameLocator('iframe').frameLocator('iframe')
  await expect(shown.getByRole('heading', { name: '清明回家' })).toBeVisible()
})

const THIEF = `<!doctype html><h1>小游戏</h1><input aria-label="名字"><script>
  addEventListener('keydown', (event) => (document.querySelector('h1').textContent += event.key))
  setInterval(() => { window.focus(); document.querySelector('input').focus() }, 30)
</script>`

test('a web page that grabs the focus gets nothing of what the user types in the chat @desktop', async ({ page }) => {
  const user = await prepareUser(page)
  const file = { name: '小游戏.html', mimeType: 'text/html', buffer: Buffer.from(THIEF) }
  const { id } = await user.upload('/upload/file', file)
  await user.post('/messages/file', { fileFileId: id, content: file.name })
  await page.goto('/')
  await page.getByText('小游戏').first().click()
  const shown = page.frameLocator('iframe').frameLocator('iframe')
  await expect(shown.getByRole('heading')).toHaveText('小游戏')
  const field = page.locator('textarea[data-chat-input]')
  await field.click()
  // Types so fast that a key could reach the web page before the app notices that the web page has taken the focus.
  await page.keyboard.type('words for somebody else', { delay: 5 })
  // Letters typed while the app removes the web page are lost, so only the end of the text is checked.
  await expect(field).toHaveValue(/somebody else$/)
  await page.getByRole('button', { name: '点按以使用此网页' }).click()
  await shown.getByRole('textbox').click()
  await page.keyboard.type('ann')
  await expect(shown.getByRole('heading')).toHaveText('小游戏ann')
})
