import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { readDevice } from './readDevice'
import { signIn, watchConsole } from './signIn'

test('a photo, a document, a folder and a skill are sent with one question, and keep their order after a reload @desktop', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  await page.goto('/?sessionId=goal-create')
  // Waits until the chat has moved the focus to its text field. If that happened later, it would close the open menu.
  await expect(page.locator('[data-chat-input]')).toBeFocused()
  const folder = mkdtempSync(join(tmpdir(), '相册-'))
  writeFileSync(join(folder, '说明.txt'), '海边')
  const photo = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  )

  const openMenu = () => page.getByTestId('chat-attach-button').click()
  await openMenu()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('menuitem', { name: '相册', exact: true }).click()
  await (await chooser).setFiles([{ name: '海.png', mimeType: 'image/png', buffer: photo }])
  await expect(page.getByAltText('待发送图片')).toBeVisible()
  await page.getByLabel('选择文件夹').setInputFiles(folder)
  await page
    .getByLabel('选择文件', { exact: true })
    .setInputFiles([{ name: '周报.txt', mimeType: 'text/plain', buffer: Buffer.from('一切顺利') }])
  await openMenu()
  await page.getByRole('menuitem', { name: '技能', exact: true }).click()
  await page.getByRole('button', { name: /^公共/ }).click()
  await page.getByText('数据报告').click()
  await page.keyboard.press('Escape')

  await page.locator('[data-chat-input]').fill('#received')
  await page.getByTestId('chat-send-button').click()
  const answer = page.getByRole('listitem').filter({ hasText: /^(图片|文件|技能)：/ })
  await expect(answer).toHaveText(['图片：海.webp', '文件：周报.txt', '技能：data-report'])
  await expect(page.getByLabel('移除技能 数据报告')).toBeVisible()
  // The folder must be listed by its name, not by its path on this device.
  await openMenu()
  await page.getByRole('menuitem', { name: '网盘', exact: true }).click()
  await page.getByRole('tab', { name: '文档' }).click()
  await page.getByRole('button', { name: /^相册-/ }).click()
  await expect(page.getByText('说明.txt', { exact: true })).toBeVisible()
  await page.keyboard.press('Escape')

  /** The last characters of each of the last five messages. */
  const rows = () =>
    page.locator('[data-message-id]').evaluateAll((all) => all.slice(-5).map((row) => row.textContent?.slice(-10)))
  const inOrder = [/received$/, /^(\d\d:\d\d)?$/, /12 B$/, /6 B$/, /-report$/].map((end) => expect.stringMatching(end))
  await expect.poll(rows).toEqual(inOrder)
  await page.reload()
  await expect.poll(rows).toEqual(inOrder)
  expect(complaints).toEqual([])
})

test('a reload at any moment of sending restores text and files; sent again, they are one question @phone', async ({
  page,
}) => {
  const user = await signIn(page)
  const photo = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  )
  const field = page.locator('[data-chat-input]')
  const waiting = page.getByRole('group', { name: '待发送的附件' })
  await page.getByLabel('选择文件', { exact: true }).setInputFiles([
    { name: '海.png', mimeType: 'image/png', buffer: photo },
    { name: '周报.txt', mimeType: 'text/plain', buffer: Buffer.from('一切顺利') },
  ])
  await field.fill('#received')
  const said = async () => {
    const { messages } = await user.get<{ messages: { role: string; type: string }[] }>('/ai/chat-history')
    return messages.filter(({ role }) => role === 'user').map(({ type }) => type)
  }
  const hold = (path: string) => new Promise<void>((resolve) => void page.route(`**/api/${path}`, () => resolve()))
  for (const moment of ['messages/text', 'upload/image', 'messages/image', 'upload/file', 'messages/file']) {
    await test.step(moment, async () => {
      const isReached = hold(moment)
      await page.getByTestId('chat-send-button').click()
      await isReached
      const isComingBack = hold('ai/messages/*')
      await page.reload()
      // Reloads once more, while the stored draft is being restored.
      if (moment !== 'messages/text') {
        await isComingBack
        await page.reload()
      }
      await page.unroute(`**/api/${moment}`)
      await page.unroute('**/api/ai/messages/*')
      await expect(field).toHaveValue('#received')
      await expect(waiting.getByRole('button', { name: /^移除/ })).toHaveCount(2)
      await expect.poll(said).toEqual([])
    })
  }
  await page.getByTestId('chat-send-button').click()
  const answer = page.getByRole('listitem').filter({ hasText: /^(图片|文件|技能)：/ })
  await expect(answer).toHaveText(['图片：海.webp', '文件：周报.txt'])
  expect(await said()).toEqual(['text', 'image', 'file'])
  await page.reload()
  await expect(answer).toHaveCount(2)
  await expect(field).toHaveValue('')
  await expect(waiting).toHaveCount(0)
})

test('a message with a file from another page waits for the reply, and is back in the chat after a reload @phone', async ({
  page,
}) => {
  await signIn(page)
  const field = page.locator('[data-chat-input]')
  await field.fill('#long 60000')
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByRole('button', { name: '停止回复' })).toBeVisible()
  await page.getByRole('link', { name: '行动' }).click()
  await page.getByRole('tab', { name: '目标' }).click()
  const composer = page.locator('[data-cmp=PageComposer]')
  await composer
    .getByLabel('选择文件', { exact: true })
    .setInputFiles([{ name: '愿望.txt', mimeType: 'text/plain', buffer: Buffer.from('看海') }])
  await composer.getByRole('textbox').fill('#received')
  await composer.getByTestId('chat-send-button').click()
  await expect(page.getByText('待发送#received')).toBeVisible()
  // Waits until the file is stored on the device too: before that, a reload restores only the text.
  await expect.poll(() => readDevice(page)).toContain('"textScope"')

  await page.reload()
  await expect(field).toHaveValue('#received')
  await expect(page.getByRole('button', { name: '移除附件' })).toBeVisible()
  await page.getByTestId('chat-send-button').click()
  await expect(page.getByRole('listitem').filter({ hasText: /^文件：愿望.txt$/ })).toHaveCount(1)
})
