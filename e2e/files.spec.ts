import { expect, test } from '@playwright/test'
import { signIn, watchConsole } from './signIn'

test('a document sent in the chat opens, and what a stranger wrote into it runs nothing', async ({
  page,
  isMobile,
}) => {
  const complaints = watchConsole(page)
  await signIn(page)
  const files = page.locator('input[type=file]').last()
  const table = { name: '账目.csv', mimeType: 'text/csv', buffer: Buffer.from([0xba, 0xa3, 0xb1, 0xdf]) }
  await files.setInputFiles([table])
  await page.getByTestId('chat-send-button').click()
  await page.getByText('账目.csv').last().click()
  // Written by a Chinese Windows, in its own encoding.
  await expect(page.getByText('海边', { exact: true })).toBeVisible()
  // On a desktop it stands beside the chat and gives way to the next.
  if (isMobile) await page.keyboard.press('Escape')

  await files.setInputFiles('src/previews/fixtures/hostile.docx')
  await page.getByTestId('chat-send-button').click()
  await page.getByText('hostile.docx').last().click()
  await expect(page.getByRole('link', { name: '好' })).toHaveAttribute('href', 'https://example.com/')
  await expect(page.getByText('坏')).not.toHaveAttribute('href')
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false)
  expect(complaints).toEqual([])
})
