import { expect, test, type Locator, type Page } from '@playwright/test'
import { newPhone, prepareUser, receiveCode, signIn, stopReply, today } from './signIn'

// Without this permission, a desktop browser asks for it before the first focus session.
test.use({ permissions: ['notifications'] })

const focused = (page: Page) => page.locator(':focus')

/** Presses `key` until `target` has the focus. */
async function tabTo(page: Page, target: Locator, key = 'Tab') {
  await target.waitFor()
  for (let at = 0; at < 40 && !(await isFocused(target)); at++) await page.keyboard.press(key)
  await expect(target).toBeFocused()
}

/** Checks the focus only in the next task, because a menu moves the focus after the key event. */
const isFocused = (target: Locator) =>
  target.evaluate(async (element) => {
    await new Promise((resolve) => setTimeout(resolve))
    return element === document.activeElement
  })

/**
 * Moves the focused item to the second place. The space bar picks it up, and the arrow key must work directly after
 * that.
 */
async function moveToSecondPlace(page: Page) {
  const heard = (place: string) => expect(page.getByRole('status').filter({ hasText: place })).toHaveCount(1)
  await page.keyboard.press('Space')
  await page.keyboard.press('ArrowDown')
  await heard('移到第 2 ')
  await page.keyboard.press('Space')
  await heard('已放下')
}

test('a user who signs in, chats, writes a diary and ticks todos by keyboard never loses the focus @desktop', async ({
  page,
}) => {
  test.slow() // goes through a whole day of use
  const phone = newPhone()
  /** Presses the keys. Some element must have the focus after each, otherwise the next key would do nothing. */
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      await page.keyboard.press(key)
      await expect(focused(page)).toBeVisible()
    }
  }
  const goTo = async (name: string) => {
    await press('Control+k')
    await expect(page.getByLabel('搜索命令')).toBeFocused()
    await page.keyboard.type(name)
    await expect(page.getByRole('option').first()).toContainText(name)
    await press('Enter')
    await expect(page.getByRole('option')).toHaveCount(0)
    await expect(focused(page)).toBeVisible()
  }

  await page.goto('/')
  await tabTo(page, page.getByPlaceholder('输入手机号'))
  await page.keyboard.type(phone)
  await tabTo(page, page.getByRole('button', { name: '获取验证码' }))
  await press('Enter')
  await expect(page.getByLabel('第 1 位')).toBeFocused()
  await expect(page.getByRole('button', { name: '获取验证码' })).toBeHidden()
  await page.keyboard.type(await receiveCode(page, phone))
  await press('Enter')
  await tabTo(page, page.getByRole('button', { name: '同意并继续' }))
  await press('Enter')
  await expect(page.getByRole('heading', { name: /管家陪你一起/ })).toBeFocused()
  await tabTo(page, page.getByRole('button', { name: '先逛逛' }), 'Shift+Tab')
  await press('Enter')

  const field = page.locator('[data-page="home"] textarea[data-chat-input]')
  await expect(field).toBeFocused()
  await page.keyboard.type('#long 60000')
  await press('Enter')
  const stop = page.getByRole('button', { name: '停止回复' })
  await tabTo(page, stop)
  await stopReply(page, () => page.keyboard.press('Enter'))
  await expect(field).toBeFocused()

  const messages = page.locator('[data-message-stop]')
  await tabTo(page, messages.last(), 'Shift+Tab')
  await press('ArrowUp')
  await expect(messages.nth(-2)).toBeFocused()
  await press('ArrowDown', 'Enter')
  const actions = page.getByRole('toolbar', { name: '消息操作' })
  await expect(actions.getByRole('button').first()).toBeFocused()
  await press('Escape')
  await expect(messages.last()).toBeFocused()
  await press('Enter')
  await tabTo(page, actions.getByRole('button', { name: '引用' }), 'ArrowRight')
  await press('Enter')
  await expect(field).toBeFocused()
  await page.keyboard.type('这句再说说')
  await press('Enter')
  await expect(messages.filter({ hasText: '这句再说说' })).toBeVisible()

  await goTo('写一篇日记')
  await tabTo(page, page.getByRole('textbox', { name: '日记正文' }))
  await page.keyboard.type('江面起了雾')
  // The button says 返回 instead of 完成 once the text has been saved automatically.
  await tabTo(page, page.getByRole('button', { name: /^(完成|返回)$/ }), 'Shift+Tab')
  await press('Enter')
  await expect(page.getByRole('textbox', { name: '日记正文' })).toBeHidden()

  const user = await prepareUser(page, phone)
  for (const title of ['甲', '乙']) await user.post('/todos', { title, date: today() })
  await goTo('待办')
  await tabTo(page, page.getByRole('button', { name: '拖拽排序：甲' }))
  await moveToSecondPlace(page)
  await expect(page.getByRole('listitem').filter({ hasText: /^[甲乙]$/ })).toHaveText(['乙', '甲'])
  const box = page.getByRole('checkbox', { name: '标记完成：甲' })
  await expect(box).toHaveCount(1) // while the row moves to its new place, a copy of it is shown too
  await tabTo(page, box)
  await press('Space')
  await expect(page.getByRole('checkbox', { name: '取消完成：甲' })).toBeFocused()

  await goTo('专注')
  await tabTo(page, page.getByRole('button', { name: '开始', exact: true }))
  for (const label of ['开始', '暂停', '继续']) {
    await expect(focused(page)).toHaveText(label)
    await press('Enter')
  }
  await tabTo(page, page.getByRole('button', { name: '结束', exact: true }))
  await press('Enter')
  await expect(focused(page)).toHaveText('开始')
})

test('after a deletion the focus goes to the next item, and a moved item keeps it @desktop', async ({ page }) => {
  const user = await prepareUser(page)
  for (const name of ['甲', '乙', '丙']) {
    await user.post('/todos', { title: name, date: today() })
    await user.post('/messages/text', { content: name, source: 'daily_note' })
  }
  for (const [at, content] of ['甲', '乙', '丙'].entries())
    await user.post('/diaries', { content, date: `2026-03-1${at}`, time: '10:00' })
  const confirm = () => page.getByRole('alertdialog').getByRole('button', { name: /删除/ }).press('Enter')
  const deleteByMenu = async (row: Locator) => {
    await row.focus()
    await page.keyboard.press('Shift+F10')
    await page.getByRole('menuitem', { name: '删除' }).press('Enter')
    await confirm()
  }

  await page.goto('/todos')
  const todo = (name: string) => page.getByRole('button', { name, exact: true })
  const handle = page.getByRole('button', { name: '拖拽排序：甲' })
  await handle.focus()
  const titles = page.getByRole('listitem')
  await moveToSecondPlace(page)
  await expect(titles).toHaveText(['乙', '甲', '丙'])
  await expect(handle).toBeFocused()
  await deleteByMenu(todo('甲'))
  await expect(todo('丙')).toBeFocused()

  await page.goto('/notes')
  const jottings = page.locator('[data-message-stop]')
  await jottings.nth(1).focus()
  await page.keyboard.press('Enter')
  await page.getByRole('toolbar').getByRole('button', { name: '删除' }).press('Enter')
  await confirm()
  await expect(jottings).toHaveCount(2)
  await expect(jottings.nth(1)).toBeFocused()

  await page.goto('/notes?seg=diary')
  const diary = (name: string) => page.getByRole('button', { name: new RegExp(`日记：${name}`) })
  await deleteByMenu(diary('乙'))
  await expect(diary('甲')).toBeFocused()
})

test('a question is asked, its answer stopped and quoted by keyboard @desktop', async ({ page }) => {
  await signIn(page)
  const field = page.locator('[data-page="home"] textarea[data-chat-input]')
  await expect(field).toBeFocused()
  await page.keyboard.type('#long 60000')
  await page.keyboard.press('Enter')
  const stop = page.getByRole('button', { name: '停止回复' })
  await expect(stop).toBeVisible()
  await stop.focus()
  await stopReply(page, () => page.keyboard.press('Enter'))
  await expect(field).toBeFocused()

  const messages = page.locator('[data-message-stop]')
  await messages.last().focus()
  await page.keyboard.press('ArrowUp')
  await expect(messages.nth(-2)).toBeFocused()
  await page.keyboard.press('Enter')
  const actions = page.getByRole('toolbar', { name: '消息操作' })
  await expect(actions.getByRole('button').first()).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(messages.nth(-2)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(actions.getByRole('button', { name: '引用' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(field).toBeFocused()
})

test('Page Down and Home scroll a page that was just opened, and one whose background was clicked @desktop', async ({
  page,
}) => {
  const user = await signIn(page)
  const { id } = await user.post('/diaries', { content: '江面起了雾\n\n'.repeat(60), date: today(), time: '10:00' })
  await page.evaluate((next) => history.pushState(null, '', next), `/diary-detail?id=${id}`)
  await expect(page.locator('h1:focus')).toBeVisible()
  const start = page.getByText('江面起了雾').first()
  for (const onGround of [false, true]) {
    if (onGround) await page.locator('#main-content').click({ position: { x: 5, y: 300 } })
    await expect(start).toBeInViewport()
    await page.keyboard.press('PageDown')
    await expect(start).not.toBeInViewport()
    await page.keyboard.press('Home')
  }
})

test('ticking a todo, cancelling its deletion and running a focus session keep the keyboard focus @desktop', async ({
  page,
}) => {
  const user = await signIn(page, '/todos')
  await user.post('/todos', { title: '给绿萝换水', date: today() })
  await page.reload()
  const box = page.getByRole('checkbox', { name: '标记完成：给绿萝换水' })
  await box.focus()
  await page.keyboard.press('Space')
  await expect(page.getByRole('checkbox', { name: '取消完成：给绿萝换水' })).toBeFocused()

  await page.getByRole('button', { name: '批量删除' }).press('Enter')
  await expect(page.getByRole('button', { name: '全选' })).toBeFocused()
  await page.getByRole('button', { name: '取消', exact: true }).press('Enter')
  await expect(page.getByRole('button', { name: '批量删除' })).toBeFocused()

  await page.getByText('给绿萝换水').click({ button: 'right' })
  await page.getByRole('menuitem', { name: '删除' }).press('Enter')
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).press('Enter')
  await expect(page.getByText('给绿萝换水')).toBeVisible()

  await page.goto('/focus')
  await page.getByRole('button', { name: '开始', exact: true }).press('Enter')
  for (const label of ['暂停', '继续', '暂停']) {
    await expect(focused(page)).toHaveText(label)
    await page.keyboard.press('Enter')
  }
  await page.getByRole('button', { name: '结束', exact: true }).press('Enter')
  await expect(focused(page)).toHaveText('开始')
})

test('groups, files, custom pages and plugins return the focus to the button that was pressed @desktop', async ({
  page,
}) => {
  const user = await prepareUser(page)
  await user.post('/habits', { name: '晨跑' })
  const group = await user.post('/groups', { name: '周末爬山', type: 'free' })
  const version = await user.post('/custom-workspace/versions', { templateId: 'product' })
  await user.post('/custom-workspace/apply', { versionId: version.id, expectedVersionId: null })
  const goTo = (path: string) => page.evaluate((next) => history.pushState(null, '', next), path)
  const button = (name: string) => page.getByRole('button', { name, exact: true })

  await page.goto('/p/habits')
  await tabTo(page, button('今日打卡：晨跑'))
  await page.keyboard.press('Enter')
  // The button is disabled until the server has answered. After that, it must have the focus.
  await expect(button('取消今日打卡：晨跑')).toBeFocused()

  await goTo(`/group-chat?groupId=${group.id}`)
  await expect(page.getByRole('heading', { name: '周末爬山' })).toBeFocused()
  await tabTo(page, button('更多'))
  await page.keyboard.press('Enter')
  await tabTo(page, page.getByRole('menuitem', { name: '群设置' }), 'ArrowDown')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog', { name: '群设置' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(button('更多')).toBeFocused()

  await goTo('/drive')
  await tabTo(page, button('新建文件夹'))
  await page.keyboard.press('Enter')
  await expect(page.getByPlaceholder('请输入文件夹名称')).toBeFocused()
  await page.keyboard.type('旅行')
  await page.keyboard.press('Enter')
  await expect(button('新建文件夹')).toBeFocused()

  await goTo('/custom?seg=requirements')
  await tabTo(page, button('新增'))
  await page.keyboard.press('Enter')
  await tabTo(page, page.getByLabel('需求', { exact: true }))
  await page.keyboard.type('能按人筛选')
  await page.keyboard.press('Enter')
  await expect(button('编辑能按人筛选')).toBeVisible()
  await expect(button('新增')).toBeFocused()
})

test('a button that is hidden after it was pressed passes the focus to the page title @phone', async ({ page }) => {
  await signIn(page, '/profile')
  const title = (name: string) => page.getByRole('heading', { name, exact: true })
  await expect(title('导出数据')).toBeHidden()
  await page.evaluate(() => window.history.pushState({}, '', '/profile/export'))
  await expect(title('导出数据')).toBeFocused()
  await page.getByRole('button', { name: '导出记录' }).press('Enter')
  await expect(title('导出记录')).toBeFocused()
})
