import { expect, test } from '@playwright/test'
import { prepareUser, signIn, today } from './signIn'

test("with a key created in the app, 小汐 uses the tools of the app's own MCP server @desktop", async ({
  page,
  context,
}) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const user = await signIn(page, '/app-connections')
  await page.getByRole('link', { name: '岚汐记 MCP' }).click()
  await page.getByRole('button', { name: '创建' }).click()
  await page.getByLabel('名称').fill('自己')
  await page.getByRole('dialog').getByRole('button', { name: '创建' }).click()
  await page.getByRole('button', { name: '复制并关闭' }).click()
  await expect(page.getByText('最后使用 从未使用')).toBeVisible()
  const key = await page.evaluate(() => navigator.clipboard.readText())
  await expect(page.getByText(key)).toBeHidden()

  await page.goto('/p/mcp')
  await page.getByRole('button', { name: '添加自定义 MCP' }).first().click()
  const editor = page.getByRole('dialog')
  await editor.getByLabel('MCP 名称').fill('自己')
  await editor.getByLabel('URL').fill(new URL('/api/mcp', page.url()).href)
  await editor.getByLabel('Token', { exact: true }).fill(key)
  await editor.getByRole('button', { name: '添加' }).click()
  // The server tests a new connection by itself. Then the app shows the tools that it has found.
  await expect(page.getByText('10 个工具')).toBeVisible()
  await expect(page.getByText('+4')).toBeVisible()

  await page.goto('/')
  await page.locator('textarea').first().fill('#mcp create_todo {"title":"买花"}')
  await page.getByTestId('chat-send-button').click()
  await expect.poll(() => user.get(`/todos?date=${today()}`)).toMatchObject([{ title: '买花' }])
})

test('a plugin that is switched off is unavailable at once @phone', async ({ page }) => {
  await signIn(page, '/profile/plugins')
  for (const name of ['自定义 MCP', '外部连接器', '岚汐记 MCP']) {
    const saved = page.waitForResponse((answer) => answer.request().method() === 'PATCH')
    await page.getByRole('switch', { name }).click()
    await saved
  }
  await page.goto('/p/mcp')
  await expect(page.getByText('自定义 MCP 已停用')).toBeVisible()
  await page.goto('/app-connections')
  await expect(page.getByText('连接功能当前已关闭，可在插件设置里重新启用后再回来配置。')).toBeVisible()
  await expect(page.getByRole('button', { name: '添加连接' })).toBeHidden()
})

test('the result of an authorisation in Feishu is shown once @phone', async ({ page }) => {
  await signIn(page, '/p/connectors')
  const authorise = async (choice: string) => {
    await page.getByRole('link', { name: '使用浏览器授权' }).click()
    await page.getByRole('button', { name: choice }).click()
  }
  const feishu = page.getByRole('button', { name: '关联飞书账号' })
  await feishu.click()
  await authorise('同意授权')
  await expect(page.getByText('飞书已连接')).toBeVisible()
  await expect(feishu).toContainText('已连接')
  await page.reload()
  await expect(feishu).toContainText('已连接')
  await expect(page.getByText('飞书已连接')).toBeHidden()

  await feishu.click()
  await page.getByRole('button', { name: '重新授权' }).click()
  await authorise('用另一个飞书账号授权')
  await expect(page.getByText('请切换到原连接使用的飞书账号后重试')).toBeVisible()
})

test('two answers create a skill, and the chat shows that it is switched off @desktop', async ({ page }) => {
  await prepareUser(page)
  await page.goto('/p/skill-packs')
  await page.getByRole('button', { name: '创建你的技能' }).first().click()
  const chat = page.getByRole('dialog')
  await expect(chat.locator('textarea')).toHaveValue(/^帮我创建一个技能/)
  // A press right after the end of an answer is ignored, because it may have been meant to stop the answer.
  const send = () =>
    expect(async () => {
      await chat.getByTestId('chat-send-button').click()
      await expect(chat.locator('textarea')).toHaveValue('', { timeout: 1_000 })
    }).toPass()
  await send()
  await expect(chat.getByText('按顺序说说你平时怎么做。').last()).toBeVisible()
  await chat.locator('textarea').fill('写周报，先看日记')
  await send()
  await expect(chat.getByText('说一两个场景或关键词就行。').last()).toBeVisible()
  await chat.locator('textarea').fill('每周五')
  await send()
  await expect(chat.getByText('存好了：「写周报」').last()).toBeVisible()
  await page.keyboard.press('Escape')

  // The switch changes before the server has saved it, so this waits for the response.
  const saved = page.waitForResponse((answer) => answer.request().method() === 'PATCH' && answer.ok())
  await page.getByRole('switch', { name: '写周报 启用' }).click()
  await saved
  await page.goto('/?sessionId=goal-create')
  await page.getByRole('button', { name: '添加附件' }).click()
  await page.getByText('技能', { exact: true }).click()
  await expect(page.getByRole('button', { name: '写周报' })).toContainText('已停用')
})
