import { readFileSync } from 'node:fs'
import { expect, test } from '@playwright/test'
import { BlobWriter, TextReader, ZipWriter } from '@zip.js/zip.js'
import { cell, field, oldPicture, paragraph, run, table, wordFile } from '../src/previews/fixtures/wordFile'
import { prepareUser, watchConsole, type AtServer, type Upload } from './signIn'

async function sendFile(user: AtServer, file: Upload): Promise<void> {
  const { id } = await user.upload('/upload/file', file)
  await user.post('/messages/file', { source: 'chat', content: '', fileFileId: id })
}

test('a document sent in the chat opens, and scripts written into it do not run', async ({ page, isMobile }) => {
  const complaints = watchConsole(page)
  const user = await prepareUser(page)
  await sendFile(user, { name: '账目.csv', mimeType: 'text/csv', buffer: Buffer.from([0xba, 0xa3, 0xb1, 0xdf]) })
  const hostile = readFileSync('src/previews/fixtures/hostile.docx')
  await sendFile(user, { name: 'hostile.docx', mimeType: 'application/octet-stream', buffer: hostile })
  await page.goto('/')
  await page.getByText('账目.csv', { exact: true }).click()
  // The file has the encoding that Windows uses in China. The app must still show its text correctly.
  await expect(page.getByText('海边', { exact: true })).toBeVisible()
  // On a phone, the document covers the chat and has to be closed. On a desktop, it is shown beside the chat.
  if (isMobile) await page.keyboard.press('Escape')

  await page.getByText('hostile.docx', { exact: true }).click()
  await expect(page.getByRole('link', { name: '好' })).toHaveAttribute('href', 'https://example.com/')
  await expect(page.getByText('坏')).not.toHaveAttribute('href')
  expect(await page.evaluate(() => 'hacked' in window)).toBe(false)
  // The styles of the document try to cover the app, whose buttons must still work.
  await page.getByRole('button', { name: /^关闭(详情面板)?$/ }).click()
  expect(complaints).toEqual([])
})

test('a Word form shows its letterhead, its picture, the filled-in fields, and the phonetic guides above characters @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const ruby = `<w:r><w:ruby><w:rt>${run('lán')}</w:rt><w:rubyBase>${run('岚')}</w:rubyBase></w:ruby></w:r>`
  const form = table(`<w:tr>${cell('姓名')}${field(cell('林溪'))}</w:tr>`)
  const file = await wordFile(paragraph(ruby) + paragraph(oldPicture('width:900pt')) + form, paragraph(run('海边小学')))
  const mimeType = 'application/octet-stream'
  await sendFile(user, { name: '表.docx', mimeType, buffer: Buffer.from(await file.arrayBuffer()) })
  await page.goto('/')
  await page.getByText('表.docx', { exact: true }).click()
  await expect(page.getByText('林溪')).toBeVisible()
  await expect(page.locator('ruby')).toHaveText('岚lán')
  const [head, text] = await Promise.all(
    [page.getByText('海边小学'), page.locator('ruby')].map((each) => each.boundingBox()),
  )
  expect(head!.y + head!.height).toBeLessThanOrEqual(text!.y)
  const picture = page.locator('section img')
  await expect(picture).toHaveJSProperty('naturalWidth', 30)
  const [drawn, below] = await Promise.all([picture, page.getByText('林溪')].map((each) => each.boundingBox()))
  expect(drawn!.width).toBeLessThan(390)
  expect(drawn!.y + drawn!.height).toBeLessThanOrEqual(below!.y)
})

test('a long archive scrolls to its last file, and keeps its scroll position after that file was read @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const zip = new ZipWriter(new BlobWriter())
  for (let at = 10; at < 50; at++) await zip.add(`附件${at}.txt`, new TextReader(`这是第 ${at} 份`))
  const buffer = Buffer.from(await (await zip.close()).arrayBuffer())
  await sendFile(user, { name: '资料.zip', mimeType: 'application/zip', buffer })
  await page.goto('/')
  await page.getByText('资料.zip', { exact: true }).click()
  await page.getByRole('button', { name: /附件10/ }).hover()
  await page.mouse.wheel(0, 1e5)
  const last = page.getByRole('button', { name: /附件49/ })
  await expect(last).toBeInViewport()
  await last.click()
  await expect(page.getByText('这是第 49 份')).toBeVisible()
  await page.getByRole('button', { name: '返回压缩包' }).click()
  await expect(last).toBeInViewport()
})

/** The last paragraph of a section. `look` has the properties of the section, for example how it begins. */
const section = (look = '') => `<w:p><w:pPr><w:sectPr>${look}</w:sectPr></w:pPr>${run('完')}</w:p>`

test('pages of a Word document break where the document says, and have the letterhead of the previous section @phone', async ({
  page,
}) => {
  const user = await prepareUser(page)
  const body = [
    section('<w:headerReference w:type="default" r:id="r0"/>'),
    section('<w:type w:val="continuous"/><w:cols w:num="2"/>'),
    section(),
    `<w:p><w:pPr><w:pageBreakBefore/></w:pPr>${run('三')}<w:r><w:lastRenderedPageBreak/></w:r>${run('页')}</w:p>`,
    paragraph('<w:r><w:br w:type="page"/></w:r>' + run('四')),
  ]
  const file = await wordFile(body.join(''), paragraph(run('信头')))
  const mimeType = 'application/octet-stream'
  await sendFile(user, { name: '章.docx', mimeType, buffer: Buffer.from(await file.arrayBuffer()) })
  await page.goto('/')
  await page.getByText('章.docx', { exact: true }).click()
  await expect(page.locator('section.docx')).toHaveText(['信头完完', '信头完', '信头三页', '信头四'])
})

/** A PDF document with one empty page. */
const PDF = `%PDF-1.4
1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj
2 0 obj <</Type /Pages /Count 1 /Kids [3 0 R]>> endobj
3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 300 400]>> endobj
trailer <</Root 1 0 R>>`

test('a PDF zooms with the distance between two fingers @phone', async ({ page }) => {
  await sendFile(await prepareUser(page), { name: '纸.pdf', mimeType: 'application/pdf', buffer: Buffer.from(PDF) })
  await page.goto('/')
  await page.getByText('纸.pdf', { exact: true }).click()
  const drawnWidth = () => page.locator('canvas').getAttribute('width')
  const before = await drawnWidth()

  const fingers = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: number[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints: places.map((x, id) => ({ x, y: 500, id })) })
  await touch('touchStart', 150, 250)
  await touch('touchMove', 140, 260)
  // The page must be redrawn during the gesture, without ending the gesture.
  await expect.poll(drawnWidth).not.toBe(before)
  await touch('touchMove', 75, 325)
  await touch('touchEnd')
  await expect(page.getByRole('button', { name: '重置缩放' })).toHaveText('250%')
})
