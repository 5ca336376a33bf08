import { readFileSync } from 'node:fs'
import { expect, test } from '@playwright/test'
import { prepareUser, watchConsole, type AtServer } from './signIn'

const PICTURE = readFileSync('public/icon-192.png')

/** Sends two pictures in the chat, each in a message of its own. */
async function sendPictures(user: AtServer): Promise<void> {
  for (const name of ['山.png', '海.png']) {
    const { id } = await user.upload('/upload/image', { name, mimeType: 'image/png', buffer: PICTURE })
    await user.post('/messages/image', { source: 'chat', content: '[图片]', imageFileIds: [id] })
  }
}

test('a picture from the chat gets a place, is downloaded, and is deleted everywhere', async ({ page, isMobile }) => {
  const complaints = watchConsole(page)
  await sendPictures(await prepareUser(page))
  await page.goto('/')
  const choose = async (name: string) => {
    if (isMobile) await page.getByRole('button', { name: '更多', exact: true }).click()
    await page.getByRole('button', { name }).last().click()
  }
  await page
    .getByRole('button', { name: /^(查看图片|图片 \d)$/ })
    .last()
    .click()
  await expect(page.getByText('2 / 2')).toBeVisible()

  await choose('编辑信息')
  await page.getByLabel('拍摄地点').fill('海边')
  // While the user edits a text, the arrow key moves the caret and not the viewer.
  await page.keyboard.press('ArrowLeft')
  await page.getByRole('button', { name: '保存' }).click()
  await expect(page.getByText('海边')).toBeVisible()
  // After the form has closed, the arrow keys change the picture again.
  await page.keyboard.press('ArrowLeft')
  await expect(page.getByText('1 / 2')).toBeVisible()
  await page.keyboard.press('ArrowRight')
  await expect(page.getByText('2 / 2')).toBeVisible()

  const download = page.waitForEvent('download')
  await choose('下载图片')
  expect((await download).suggestedFilename()).toMatch(/^velmorine_\d{8}_\d{6}\.(png|jpg)$/)

  await page.getByRole('button', { name: '删除图片' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).last().click()
  await expect(page.getByText('图片已删除')).toBeVisible()
  await expect(page.getByRole('button', { name: /^(查看图片|图片 \d)$/ })).toHaveCount(1)

  await page.goto('/album')
  await page.getByRole('button', { name: '查看图片 山.png' }).click()
  await expect(page.getByRole('button', { name: '关闭图片查看器' })).toBeVisible()
  // The back button of the browser closes the viewer too.
  await page.goBack()
  await expect(page.getByRole('button', { name: '关闭图片查看器' })).toBeHidden()
  expect(complaints).toEqual([])
})
