import { expect, test } from '@playwright/test'
import { prepareUser, signIn, watchConsole } from './signIn'

test('a question from the goals page is sent once to the home chat, with its file, and the draft there is kept @desktop', async ({
  page,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  await page.locator('[data-chat-input]').fill('写到一半')
  await page.getByRole('link', { name: '行动' }).click()
  await page.getByRole('tab', { name: '目标' }).click()

  const composer = page.locator('[data-cmp=PageComposer]')
  await composer.getByRole('textbox', { name: '和岚汐一起定个目标…' }).fill('#received')
  await composer.getByRole('button', { name: '灵感', exact: true }).click()
  await page.getByRole('button', { name: /^AI 定目标/ }).click()
  await expect(composer.getByRole('textbox')).toBeFocused()
  await expect(composer.getByRole('textbox')).toHaveValue(/^#received\n\n我想把一个愿望变成可衡量的目标。/)
  await composer
    .getByLabel('选择文件', { exact: true })
    .setInputFiles([{ name: '愿望.txt', mimeType: 'text/plain', buffer: Buffer.from('看海') }])
  await composer.getByTestId('chat-send-button').click()

  await expect(page).toHaveURL(/\/$/)
  await expect(page.getByRole('listitem').filter({ hasText: /^文件：愿望.txt$/ })).toBeVisible()
  await expect(page.locator('[data-message-id]').filter({ hasText: '#received' })).toHaveCount(1)
  await expect(page.getByRole('textbox')).toHaveValue('写到一半')
  expect(complaints).toEqual([])
})

test('a question on the page of a diary is asked in the chat about that diary @phone', async ({ page }) => {
  const complaints = watchConsole(page)
  const user = await prepareUser(page)
  const { id } = await user.post('/diaries', { content: '江面起了雾', date: '2026-03-12' })
  await page.goto(`/diary-detail?id=${id}`)
  await page.getByRole('textbox', { name: '和岚汐聊聊这篇日记…' }).fill('那天冷吗')
  await page.getByTestId('chat-send-button').click()
  await expect(page).toHaveURL(new RegExp(`sessionId=diary%3A${id}$`))
  await expect(page.getByRole('group', { name: '引用日记' })).toContainText('江面起了雾')
  await expect(page.locator('[data-message-id]').filter({ hasText: '那天冷吗' })).toHaveCount(1)
  expect(complaints).toEqual([])
})

test('with the largest font size, a short text fits on one line in the composer of a small phone @phone', async ({
  page,
}) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await page.addInitScript(() =>
    localStorage.setItem('velmorine:font-scale', '{"state":{"fontScale":"xlarge"},"version":0}'),
  )
  await signIn(page, '/goals?seg=goals')
  const field = page.locator('[data-cmp=PageComposer]').getByRole('textbox')
  const oneLine = (await field.boundingBox())!.height
  await field.fill('我想学会游泳')
  expect((await field.boundingBox())!.height).toBe(oneLine)
})
