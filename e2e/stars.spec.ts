import { expect, test, type Page } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

const headersOf = async (page: Page) => ({
  Authorization: `Bearer ${await page.evaluate(() => localStorage.getItem('token'))}`,
})
const write = async (page: Page, diary: { content: string; tags: string[] }) =>
  page.request.post('/api/diaries', { headers: await headersOf(page), data: diary })
const say = async (page: Page, content: string) =>
  page.request.get('/api/ai/chat/stream', { headers: await headersOf(page), params: { content } })

test('the first diary creates the first star, which links back to it and can be renamed @phone', async ({
  page,
  context,
}) => {
  const complaints = watchConsole(page)
  await signIn(page, '/profile/graph')
  await expect(page.getByText('你的星空还是一片空白')).toBeVisible()
  await page.getByRole('link', { name: '行动' }).click()
  await write(page, { content: '和阿宁去江边，船灯一盏一盏亮起来。', tags: ['散步'] })
  await page.getByRole('link', { name: '星图' }).click()
  await expect(page.getByText('2 颗岚汐 · 6 个星域')).toBeVisible()

  await page.getByRole('button', { name: '搜索岚汐' }).click()
  const searches: string[] = []
  page.on('request', (request) => request.url().includes('/graph/nodes?') && searches.push(request.url()))
  await page.getByLabel('搜索岚汐关键词').pressSequentially('阿宁')
  await page.getByRole('button', { name: '阿宁 人物' }).click()
  expect(searches).toHaveLength(1)

  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '编辑' }).click()
  await page.getByLabel('名称').fill(' 宁宁 ')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('heading', { name: '宁宁' })).toBeVisible()
  await context.setOffline(true)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await expect(page.getByText('删除岚汐需要联网，已缓存的内容仍可查看')).toBeVisible()
  await context.setOffline(false)

  await page.getByRole('button', { name: '依据与状态记录' }).click()
  await page.getByRole('link', { name: '查看原始记录' }).click()
  await expect(page.getByText('船灯一盏一盏亮起来')).toBeVisible()
  await page.goBack()
  await page.goBack()
  await page.getByRole('button', { name: /^关系 / }).click()
  await page.getByRole('button', { name: '宁宁，关系星域' }).click()
  await expect(page.getByRole('heading', { name: '岚汐详情' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByText('关系星域的岚汐')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByText('星域列表')).toBeVisible()

  await page.getByRole('button', { name: /^关系星团/ }).click()
  await page.getByRole('button', { name: /^宁宁，关联/ }).click()
  await expect(page.getByRole('heading', { name: '岚汐详情' })).toBeVisible()
  expect(complaints).toEqual([])
})

test('a star found by search opens in the side pane, and is renamed and deleted on its own page @desktop', async ({
  page,
}) => {
  await signIn(page)
  await write(page, { content: '和阿宁去江边。', tags: ['散步'] })
  await page.goto('/profile/graph')
  await page.getByRole('button', { name: '搜索岚汐' }).click()
  await page.getByLabel('搜索岚汐关键词').fill('阿宁')
  await page.getByRole('button', { name: '阿宁 人物' }).click()
  const pane = page.getByRole('complementary', { name: '详情面板' })
  await pane.getByRole('button', { name: '散步', exact: true }).click()
  await expect(pane.getByRole('heading', { name: '散步' }).first()).toBeVisible()
  await pane.getByRole('button', { name: '返回上一层' }).click()
  await expect(pane.getByRole('heading', { name: '阿宁' }).first()).toBeVisible()
  await expect(page).toHaveURL(/profile\/graph/)

  await pane.getByRole('button', { name: '打开完整页面' }).click()
  const menu = page.getByRole('button', { name: '更多操作' })
  await menu.click()
  await page.getByRole('menuitem', { name: '编辑' }).click()
  await page.getByLabel('名称').fill('宁宁')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByRole('main').getByRole('heading', { name: '宁宁' })).toBeVisible()
  await menu.click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('1 颗岚汐 · 6 个星域')).toBeVisible()
})

test('the path between two stars is shown, and the neighbourhood of a star also offline @phone', async ({
  page,
  context,
}) => {
  await signIn(page)
  await say(page, '#stars 12')
  const { nodes } = (await (
    await page.request.get('/api/graph/visualization', { headers: await headersOf(page) })
  ).json()) as { nodes: { id: string; name: string }[] }
  await page.goto(`/star-network?id=${nodes[0]!.id}`)
  await page.getByRole('button', { name: '路径' }).click()
  await page.getByLabel('搜索终点岚汐').fill(nodes[2]!.name)
  await page.getByRole('button', { name: nodes[2]!.name }).click()
  await expect(page.getByText('共 3 步')).toBeVisible()
  const centre = page.getByText(`中心 ${nodes[0]!.name}`)
  await expect(centre).toBeVisible()

  await context.setOffline(true)
  await page.getByRole('button', { name: '清除终点' }).click()
  await expect(page.getByPlaceholder('离线状态下无法搜索')).toBeDisabled()
  await expect(centre).toBeVisible()
})

test('a memory is saved as typed, and a failed save keeps the text @phone', async ({ page }) => {
  await signIn(page)
  await say(page, '记住：对芒果过敏')
  await page.goto('/notes?seg=ai-memory')
  await expect(page.getByText('来自对话')).toBeVisible()
  await page.getByRole('button', { name: '添加记忆' }).click()
  const text = page.getByRole('textbox', { name: '要小汐记住什么' })
  await text.fill('长'.repeat(1001))
  await expect(page.getByText('最多 1000 字，当前 1001 字')).toBeVisible()
  await expect(page.getByRole('button', { name: '保存' })).toBeDisabled()
  // Selects the old text and types over it. With `fill`, the editor could keep the old text.
  await text.press('ControlOrMeta+a')
  await page.keyboard.insertText('周四给绿萝换水')
  await page.route('**/ai/memories', (route) => route.fulfill({ status: 400, json: {} }), { times: 1 })
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('保存失败，请重试')).toBeVisible()
  await expect(text).toHaveText('周四给绿萝换水')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(text).toBeHidden()
  await expect(page.getByTestId('ai-memory-list').getByRole('listitem').first()).toContainText('周四给绿萝换水')
})
