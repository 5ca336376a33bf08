import { expect, test, type Page } from '@playwright/test'
import { newPhone, prepareUser, signIn, signInByCode } from './signIn'

const field = (page: Page) => page.locator('[data-chat-dock-input] textarea')
const say = async (page: Page, text: string) => {
  await field(page).fill(text)
  await page.getByTestId('chat-send-button').click()
}

interface Group {
  id: string
  inviteCode: string
}

test('two people chat in a group, and both see the answer of 小汐 @desktop', async ({ page, browser }) => {
  const user = await prepareUser(page)
  const { id, inviteCode } = await user.post<Group>('/groups', { name: '周末爬山', type: 'free' })
  const room = `/group-chat?groupId=${id}`
  const other = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
  const friend = await prepareUser(other)
  await friend.post('/groups/join', { code: inviteCode })

  await page.goto(room)
  await say(page, '周六八点见')
  await expect(page.getByText('未读')).toBeVisible()
  await other.goto(room)
  await expect(page.getByText('1 人已读')).toBeVisible()
  await say(other, '我带茶')
  await expect(page.getByText('我带茶')).toHaveCount(1)

  await page.getByText('周六八点见').click({ button: 'right' })
  await page.getByRole('button', { name: '撤回' }).click()
  await expect(page.getByText('你撤回了一条消息')).toBeVisible()
  await expect(other.getByText('撤回了一条消息')).toBeVisible()

  await page.getByRole('button', { name: '让小汐回复' }).click()
  await say(page, '今天好累，还去吗')
  for (const each of [page, other]) {
    await expect(each.getByText('小汐 · AI', { exact: true })).toBeVisible()
    await expect(each.getByText(/听起来|辛苦了/)).toHaveCount(1)
  }

  await page.getByRole('button', { name: '更多', exact: true }).click()
  await page.getByRole('menuitem', { name: '群成员' }).click()
  await page.getByRole('button', { name: '移除成员' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(other.getByText('群组不存在或已解散')).toBeVisible()
  await other.context().close()
})

test('a group that was opened before opens offline, and keeps a message that could not be sent @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const { id } = await user.post<Group>('/groups', { name: '周末爬山', type: 'free' })
  await user.post(`/groups/${id}/messages`, { type: 'text', content: '带上雨衣' })
  await page.goto(`/group-chat?groupId=${id}`)
  await expect(page.getByText('带上雨衣')).toBeVisible()
  const hasCopy = () =>
    page.evaluate(async () => {
      const opening = indexedDB.open('VelmorineDB')
      await new Promise((opened) => (opening.onsuccess = opened))
      const count = opening.result.transaction('groupSnapshots').objectStore('groupSnapshots').count()
      await new Promise((counted) => (count.onsuccess = counted))
      opening.result.close()
      return count.result
    })
  await expect.poll(hasCopy).toBe(1)

  await page.route('**/api/**', (route) => route.abort())
  await page.reload()
  await expect(page.getByText('离线：显示缓存消息')).toBeVisible()
  await expect(page.getByText('带上雨衣')).toBeVisible()
  await say(page, '还有登山杖')
  await expect(page.getByText(/没有等到服务器的答复/)).toBeVisible()
  await expect(field(page)).toHaveValue('还有登山杖')
})

test('an invitation link leads a new user through the sign-in into the group @phone', async ({ page, browser }) => {
  const host = await (await browser.newContext()).newPage()
  const user = await prepareUser(host)
  const { inviteCode } = await user.post<Group>('/groups', { name: '阳台种菜', type: 'free' })
  await page.goto(`/groups/join?code=${inviteCode}`)
  await signInByCode(page)
  await page.getByRole('button', { name: '加入群聊' }).click()
  await expect(page.getByText('加入了群组')).toBeVisible()
  await host.context().close()
})

test('a user creates a group, and a friend accepts the invitation @phone', async ({ page, browser }) => {
  const phone = newPhone()
  const other = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
  await signIn(other, '/groups', phone)
  await expect(other.getByRole('heading', { name: '还没有群组' })).toBeVisible()

  await signIn(page, '/groups')
  await page.getByRole('button', { name: '新建 / 加入群组' }).click()
  await page.getByRole('button', { name: '新建群组' }).click()
  await page.getByLabel('群名称').fill('周五读书')
  await page.getByRole('radio', { name: /通用群/ }).click()
  await page.getByRole('button', { name: '创建群组' }).click()
  await page.getByRole('button', { name: '更多', exact: true }).click()
  await page.getByRole('menuitem', { name: '邀请成员' }).click()
  await page.getByPlaceholder('手机号或用户名').fill(phone)
  await page.getByRole('button', { name: '邀请', exact: true }).click()
  await expect(page.getByText(/发出邀请/)).toBeVisible()

  await other.reload()
  await other.getByRole('button', { name: '接受邀请' }).click()
  await expect(other.getByRole('heading', { name: '周五读书' })).toBeVisible()
  await other.context().close()
})
