import { mkdir, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { expect, test, type Page, type TestInfo } from '@playwright/test'
import { prepareUser, signIn, watchConsole } from './signIn'

const text = (name: string, words = name) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(words) })
const html = { name: '行程.html', mimeType: 'text/html', buffer: Buffer.from('<h1>三天两晚</h1>') }

/** Writes files with these paths to the disk, and returns the directory that contains them. */
async function onDevice(info: TestInfo, ...paths: string[]): Promise<string> {
  for (const path of paths) {
    const file = info.outputPath('device', path)
    await mkdir(dirname(file), { recursive: true })
    await writeFile(file, path)
  }
  return info.outputPath('device')
}

const folder = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name} `) }).first()
const place = (page: Page) => page.getByRole('navigation', { name: '目录' })

test('an uploaded folder whose name is taken gets a number and keeps its subfolders; an HTML file becomes a web page @phone', async ({
  page,
}, info) => {
  const complaints = watchConsole(page)
  const user = await prepareUser(page)
  for (const name of ['照片', '照片 (2)']) await user.post('/drive/folders', { name })
  await page.goto('/drive?tab=images')
  const device = await onDevice(info, '照片/a.txt', '照片/2024/b.txt', '照片/2024/海/c.txt')
  await page.getByLabel('选择文件夹上传').setInputFiles(`${device}/照片`)
  await expect(page.getByText('文件夹上传成功：3 个文件')).toBeVisible()
  await expect(page.getByRole('tab', { name: '文档' })).toHaveAttribute('aria-selected', 'true')
  await page.getByRole('button', { name: '查看' }).click()
  await expect(place(page)).toContainText('照片 (3)')
  await folder(page, '2024').click()
  await folder(page, '海').click()
  await expect(page.getByRole('button', { name: /^c.txt 附件/ })).toBeVisible()

  await page.getByLabel('选择文档上传').setInputFiles(html)
  await expect(page.getByText('已保存为网页，可在「网页」分类查看')).toBeVisible()
  await expect(page.getByRole('tab', { name: '网页' })).toHaveAttribute('aria-selected', 'true')
  await expect(page.getByRole('button', { name: /^行程 \d/ })).toBeVisible()

  // The back button leads up from folder to folder, also after a reload.
  await page.reload()
  await expect(place(page)).toContainText('海')
  await page.goBack()
  await expect(place(page)).toHaveText(/2024$/)
  expect(complaints).toEqual([])
})

for (const path of ['/drive', '/notes?seg=assets'])
  test(`${path} uploads dropped or pasted files into the open folder, with one notice for all @desktop`, async ({
    page,
  }, info) => {
    await signIn(page, path)
    await expect(page.getByText('暂无文件')).toBeVisible()
    const names = ['一/1', '一/2', '一/3', '二/1', '二/2', '二/3', '二/4', '单']
    const device = await onDevice(info, ...names.map((name) => `${name}.txt`))
    const cdp = await page.context().newCDPSession(page)
    const files = ['一', '二', '单.txt'].map((name) => `${device}/${name}`)
    const data = { items: [], files, dragOperationsMask: 1 }
    for (const type of ['dragEnter', 'dragOver'] as const)
      await cdp.send('Input.dispatchDragEvent', { type, x: 700, y: 500, data })
    await expect(page.getByText('松开即可上传到网盘')).toBeVisible()
    await cdp.send('Input.dispatchDragEvent', { type: 'drop', x: 700, y: 500, data })
    await expect(page.getByText('已上传 8 个文件，新建 2 个文件夹')).toBeVisible()

    await folder(page, '二').click()
    await expect(place(page)).toContainText('二')
    const paste = () =>
      page.evaluate(() => {
        const clipboardData = new DataTransfer()
        clipboardData.items.add(new File(['海'], '贴上.txt', { type: 'text/plain' }))
        const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
        ;(document.activeElement ?? document.body).dispatchEvent(event)
      })
    await paste()
    await expect(page.getByText('1 个文件 将上传到「二」，文件夹会保留原有层级。')).toBeVisible()
    await paste()
    await expect(page.getByText('请先在弹框中确认上传')).toBeVisible()
    await page.getByRole('button', { name: '上传', exact: true }).click()
    await expect(page.getByRole('button', { name: '贴上.txt 选择' })).toBeVisible()
  })

test('a link plays its video, a folder opened by a link leads up, and a deleted folder opens the top level @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const { id: outer } = await user.post('/drive/folders', { name: '外' })
  const { id: inner } = await user.post('/drive/folders', { name: '里', parentId: outer })
  const video = { name: 'a.mp4', mimeType: 'video/mp4', buffer: Buffer.from('0') }
  const { id } = await user.upload('/upload/video', video)
  await page.goto(`/drive?tab=videos&fileId=${id}&filename=a.mp4`)
  await expect(page.getByRole('dialog')).toBeVisible()
  await expect(page).toHaveURL(/\/drive\?tab=videos$/)

  await page.goto(`/drive?folder=${inner}`)
  await expect(place(page)).toContainText('里')
  await page.getByRole('button', { name: '返回上一级' }).click()
  await expect(place(page)).toHaveText(/外$/)
  await user.delete(`/drive/folders/${outer}`)
  await page.reload()
  await expect(page).toHaveURL(/\/drive$/)
  await expect(place(page)).toBeHidden()
})

test('a very long file name does not make its list wider than the screen @phone', async ({ page }) => {
  const user = await prepareUser(page)
  await user.upload('/upload/file', text(`${'外婆家门口的石板路'.repeat(12)}.txt`))
  await page.goto('/drive?tab=files')
  await page.getByRole('button', { name: '列表' }).click()
  await expect(page.getByRole('button', { name: /^外婆家.* 选择$/ })).toBeInViewport({ ratio: 1 })
})

test('a new title and a move made offline are both sent when the connection is back @phone', async ({
  page,
  context,
}) => {
  const user = await prepareUser(page)
  const { id: trip } = await user.post('/drive/folders', { name: '旅行' })
  await user.upload('/upload/file', html)
  await page.goto('/drive?tab=webpages')
  await expect(page.getByRole('button', { name: '行程 选择' })).toBeVisible()
  await folder(page, '旅行').click()
  await expect(place(page)).toContainText('旅行')
  await page.goBack()
  await expect(place(page)).toBeHidden()

  await context.setOffline(true)
  await page.getByRole('button', { name: '行程 选择' }).click()
  await page.getByRole('button', { name: '重命名', exact: true }).click()
  await page.getByLabel('网页标题').fill('清明')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('已重命名（离线，联网后自动同步）')).toBeVisible()
  await page.getByRole('button', { name: '清明 选择' }).click()
  await page.getByRole('button', { name: '移动', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: '旅行' }).click()
  await page.getByRole('button', { name: '移到这里' }).click()
  await expect(page.getByText('已移动 1 个网页（离线，联网后自动同步）')).toBeVisible()
  await folder(page, '旅行').click()
  await expect(page.getByRole('button', { name: '清明 选择' })).toBeVisible()

  await context.setOffline(false)
  await expect
    .poll(() =>
      user.get<{ title: string }[]>(`/pages?folderId=${trip}`).then((pages) => pages.map(({ title }) => title)),
    )
    .toEqual(['清明'])
})

test('files picked in three tabs are added to the composer in the order they were picked @phone', async ({ page }) => {
  const user = await prepareUser(page)
  await user.upload('/upload/file', text('信.txt'))
  await user.upload('/upload/file', html)
  await user.upload('/upload/audio', { name: '潮声.wav', mimeType: 'audio/wav', buffer: Buffer.from('0') })
  await page.goto('/')
  const openPicker = async () => {
    await page.getByRole('button', { name: '添加附件' }).click()
    await page.getByRole('button', { name: '网盘' }).last().click()
    await expect(page.getByRole('heading', { name: '从网盘选择' })).toBeVisible()
  }
  await openPicker()
  const sheet = page.getByRole('dialog')
  for (const [tab, name] of [
    ['网页', '行程'],
    ['文档', '信.txt'],
    ['音频', '潮声.wav'],
    ['全部', '信.txt'],
  ] as const) {
    await sheet.getByRole('tab', { name: tab }).click()
    await sheet
      .getByRole('tabpanel', { name: tab })
      .getByRole('button', { name: `${name} 选择` })
      .click()
  }
  await sheet.getByRole('tab', { name: '文档' }).click()
  await sheet
    .getByRole('tabpanel', { name: '文档' })
    .getByRole('button', { name: /^信.txt 附件/ })
    .click()
  await sheet.getByRole('button', { name: '确认(3)' }).click()
  // The document was picked second, then removed and picked again, so it comes last.
  const waiting = page.getByRole('group', { name: '待发送的附件' })
  await expect(waiting).toHaveText(/网页.*音频.*文档/s)

  await openPicker()
  await expect(sheet.getByRole('tab', { name: '图片' })).toHaveAttribute('aria-selected', 'true')
  await page.keyboard.press('Escape')
  await expect(sheet).toBeHidden()
  await expect(waiting).toBeVisible()
})
