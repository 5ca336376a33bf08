import AxeBuilder from '@axe-core/playwright'
import { expect, test, type Page } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

const text = (page: Page) => page.getByRole('textbox', { name: '日记正文' })
const card = (page: Page, words: string) => page.getByRole('button', { name: new RegExp(`^查看.*日记：${words}`) })

async function expectReadableByAll(page: Page): Promise<void> {
  const { violations } = await new AxeBuilder({ page }).disableRules('meta-viewport').analyze()
  expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' | ')}`)).toEqual([])
}

test('a diary is written, closed in the middle of a word, finished, read and deleted', async ({ page, isMobile }) => {
  const complaints = watchConsole(page)
  await signIn(page, '/diaries')
  await page.getByRole('button', { name: '创建日记' }).click()
  await text(page).click()
  await page.keyboard.type('江面起了')
  await expect(page.getByRole('button', { name: '完成' })).toBeVisible()
  await page.reload()
  await expect(text(page)).toHaveText('江面起了')
  await expect(page.getByText('已保存')).toBeVisible()
  await text(page).click()
  await page.keyboard.press('End')
  await page.keyboard.type('雾')
  await page.getByRole('button', { name: '心情' }).click()
  await page.getByRole('button', { name: '平静' }).click()
  await expectReadableByAll(page)
  await page.getByRole('button', { name: '完成' }).click()

  await expect(card(page, '江面起了雾')).toHaveCount(1)
  await expect(card(page, '江面起了雾')).toContainText('平静')
  await expectReadableByAll(page)
  if (isMobile) await card(page, '江面起了雾').click()
  else {
    await card(page, '江面起了雾').click({ button: 'right' })
    await page.getByRole('menuitem', { name: '打开完整页面' }).click()
  }
  await expect(page.getByRole('button', { name: '更多操作' })).toBeVisible()
  await expectReadableByAll(page)
  await page.getByRole('button', { name: '更多操作' }).click()
  await page.getByRole('menuitem', { name: '删除' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect(page.getByText('30天内可在回收站中恢复')).toBeVisible()
  await expect(page.getByText('还没有日记')).toBeVisible()
  expect(complaints).toEqual([])
})
