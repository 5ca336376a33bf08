import { readFile } from 'node:fs/promises'
import { utils, write } from '@e965/xlsx'
import { act, cleanup, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { BlobReader, BlobWriter, TextReader, ZipWriter } from '@zip.js/zip.js'
import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { ArchiveTooLarge } from '@/media/files/readZipEntry'
import { AiApi } from '@/services/AiApi'
import { ZipPreview } from './archive/ZipPreview'
import { readCode } from './code/readCode'
import { checkOfficeFile } from './documents/checkOfficeFile'
import { decodeText, isLikelyUtf8Text } from './documents/decodeText'
import { DocxPreview } from './documents/DocxPreview'
import { markdownPieces } from './documents/markdownPieces'
import { replaceOfficeSymbols } from './documents/officeSymbols'
import { openFirstSheet, type SheetCell } from './documents/readWorkbook'
import { XlsxPreview } from './documents/XlsxPreview'
import { FilePreviewBody } from './FilePreviewBody'
import { dropPreviews } from './loading/previewCache'
import { previewLoadErrorText } from './loading/previewLoadErrorText'
import { loadPreviewContent, useFilePreviewBlob } from './loading/useFilePreviewBlob'
import { PreviewMedia } from './media/PreviewMedia'
import { pdfTargetScale } from './pdf/pdfScale'
import { FilePreviewSheet } from './sheet/FilePreviewSheet'
import { ZipEntryPreview } from './sheet/ZipEntryPreview'
import { stepZoomScale } from './zoom/zoomScale'

const fetchContent = vi.spyOn(AiApi, 'getFileContent')
beforeEach(async () => {
  fetchContent.mockReset()
  await dropPreviews()
})

function Preview({ filename, fileSize }: { filename: string; fileSize?: number }) {
  const kind = filename.endsWith('.zip') ? 'zip' : filename.endsWith('.txt') ? 'text' : 'unsupported'
  const content = useFilePreviewBlob({ fileId: filename, kind, fileSize })
  return <FilePreviewBody content={content} fileId={filename} filename={filename} />
}

test('a file opened twice is fetched once, and the cache is emptied when the session ends', async () => {
  fetchContent.mockImplementation(async () => new Blob(['海边的风']))
  for (const fetched of [1, 1, 2]) {
    if (fetched === 2) await dropPreviews()
    render(<Preview filename="信.txt" />)
    await screen.findByText('海边的风')
    expect(fetchContent).toHaveBeenCalledTimes(fetched)
    cleanup()
  }
})

test.each([
  ['when the user wants it', () => void fireEvent.click(screen.getByRole('button', { name: '重试' }))],
  ['when the server is back', () => act(() => networkStatusMonitor.holdOffline(false))],
])('a file that failed to load is requested again %s', async (_, askAgain) => {
  act(() => networkStatusMonitor.holdOffline(true))
  fetchContent.mockRejectedValueOnce(new TypeError('Failed to fetch')).mockResolvedValue(new Blob(['海边的风']))
  render(<Preview filename="信.txt" />)
  await screen.findByText('文件加载失败，请检查网络后重试')
  askAgain()
  await screen.findByText('海边的风')
  act(() => networkStatusMonitor.holdOffline(false))
})

test('a file that was deleted on another device shows a notice', async () => {
  vi.stubGlobal('fetch', async () => new Response('', { status: 404 }))
  render(<Preview filename="信.txt" />)
  await screen.findByText('文件不存在或已变更，请刷新后重试')
})

test.each([
  ['a.zip', 6_000_000, '压缩包超过 5MB，暂不支持在线预览'],
  ['a.bin', 6_000_000, '该文件类型暂不支持在线预览'],
  ['a.txt', 11_000_000, '文件超过 10MB，请下载后查看'],
])('%s of %i bytes is not fetched', (filename, fileSize, text) => {
  render(<Preview filename={filename} fileSize={fileSize} />)
  screen.getByText(text)
  expect(fetchContent).not.toHaveBeenCalled()
})

test.each([
  [new Error('x'), '文件加载失败，请检查网络后重试'],
  [new ApiError('x', 0), '文件加载失败，请检查网络后重试'],
  [new ApiError('x', 403, '', 'PROJECT_WORKSPACE_FILE_NOT_FOUND'), '登录已失效，请重新登录后再试'],
  [new ApiError('x', 500, '', 'PROJECT_WORKSPACE_FILE_NOT_FOUND'), '文件不存在或已变更，请刷新后重试'],
  [new ApiError('磁盘已满', 500), '文件加载失败：磁盘已满'],
  [new ApiError('', 500), '文件加载失败，请稍后重试'],
])('the message for %o is %s', (error, text) => {
  expect(previewLoadErrorText(error)).toBe(text)
})

test('texts from Chinese Windows are readable, and binary data does not count as text', () => {
  expect(decodeText(Uint8Array.of(0xba, 0xa3, 0xb1, 0xdf))).toBe('海边')
  expect(decodeText(Buffer.from('bb4fc657aabaaa42a4cda141c1c2c1c2', 'hex'))).toBe('臺灣的朋友，謝謝')
  expect(decodeText(new TextEncoder().encode('海边'))).toBe('海边')
  expect(isLikelyUtf8Text(new Uint8Array())).toBe(true)
  expect(isLikelyUtf8Text(Uint8Array.of(65, 0, 66))).toBe(false)
  expect(isLikelyUtf8Text(new Uint8Array(8192).fill(65).fill(1, 0, 90))).toBe(false)
})

test('a sheet shows dates, results and merged cells as text', async () => {
  // If a file contains 😜 as `&#x1f61c;`, the spreadsheet library reads it as `\uf61c`.
  const coffee = '<b>咖啡\uf61c</b>'
  const sheet = utils.aoa_to_sheet([['三月'], [new Date('2026-03-05T00:00:00Z'), coffee, 18]], { UTC: true })
  sheet['!merges'] = [{ s: { r: 0, c: 0 }, e: { r: 0, c: 2 } }]
  sheet.C2 = { t: 'n', v: 18, f: 'SUM(9,9)', z: '0.00' }
  const file = write({ SheetNames: ['一'], Sheets: { 一: sheet } }, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer
  const { rows } = (await openFirstSheet(new Blob([file])))()
  expect(rows[0]).toEqual([{ text: '三月', rowSpan: 1, colSpan: 3 }])
  expect(rows[1]!.map(({ text }) => text)).toEqual([expect.stringMatching(/3.*5.*26/), '<b>咖啡😜</b>', '18.00'])
})

test.each([
  ['¥#,##0.00', 1234.5, '¥1,234.50'],
  ['¥#,##0.00;[Red]-¥#,##0.00', -3000, '-¥3,000.00'],
  ['[$€-407]#,##0.00"元"', 8, '€8.00元'],
  ['yyyy年m月d日', 46357, '2026年12月1日'],
])('a number in the format %s looks as in the spreadsheet', async (z, v, text) => {
  const sheet = { '!ref': 'A1:A1', A1: { t: 'n', v, z } }
  const file = write({ SheetNames: ['一'], Sheets: { 一: sheet } }, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer
  expect((await openFirstSheet(new Blob([file])))().rows).toEqual([[{ text }]])
})

test('a formula without a stored result is shown as text', async () => {
  const sheet = {
    '!ref': 'A1:C1',
    A1: { t: 'n', v: 18 },
    B1: { t: 'z', f: 'A1*2' },
    C1: { t: 's', v: '', f: 'IF(A1,"")' },
  }
  const file = write({ SheetNames: ['一'], Sheets: { 一: sheet } }, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer
  expect((await openFirstSheet(new Blob([file])))().rows).toEqual([[{ text: '18' }, { text: '=A1*2' }]])
})

test('a sheet whose range includes every column is drawn only as far as it has content', async () => {
  const sheet = { ...utils.aoa_to_sheet([['一月', 18]]), '!ref': 'A1:XFD3' }
  const file = write({ SheetNames: ['一'], Sheets: { 一: sheet } }, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer
  expect((await openFirstSheet(new Blob([file])))().rows).toEqual([[{ text: '一月' }, { text: '18' }]])
})

test.each([[{}], [{ '!ref': 'B2:D9', B2: { t: 's', v: '' } }]])('an empty sheet shows a notice', async (sheet) => {
  const file = write({ SheetNames: ['一'], Sheets: { 一: sheet } }, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer
  render(<XlsxPreview blob={new Blob([file])} />)
  await screen.findByText('第一张工作表为空')
})

test('a long sheet is read to its last row, piece by piece', async () => {
  const sheet = utils.aoa_to_sheet(Array.from({ length: 9000 }, (_, at) => [at + 1, '咖啡']))
  // This merged cell continues in the second piece.
  sheet['!merges'] = [{ s: { r: 1490, c: 1 }, e: { r: 1509, c: 1 } }]
  const file = write({ SheetNames: ['一'], Sheets: { 一: sheet } }, { type: 'array', bookType: 'xlsx' }) as ArrayBuffer
  const next = await openFirstSheet(new Blob([file]))
  const rows: SheetCell[][] = []
  for (let piece = next(); ; piece = next()) {
    rows.push(...piece.rows)
    if (!piece.hasMore) break
  }
  expect([rows.length, rows[8999]![0]!.text]).toEqual([9000, '9000'])
  expect([rows[1490]![1], rows[1500]![1]]).toEqual([
    { text: '咖啡', rowSpan: 10, colSpan: 1 },
    { text: '', rowSpan: 10, colSpan: 1 },
  ])
})

test('a long markdown file is split into pieces, but never within a code block', async () => {
  const chapter = `## 三月\n\n见[官网][1]。\n\n\`\`\`\n${'一行\n\n'.repeat(5000)}\`\`\`\n\n`
  const pieces = markdownPieces(`${chapter.repeat(4)}\n[1]: https://a.cn\n`)
  expect(pieces.length).toBeGreaterThan(3)
  for (const piece of pieces) expect(piece.split('```').length % 2).toBe(1)
  expect(pieces[0]).toContain('[1]: https://a.cn')
})

test('a long code file is cut after 3000 lines, and a large one has no syntax highlighting', async () => {
  const long = await readCode(new Blob(['a = 1\r\n'.repeat(5000)]), 'a.py')
  expect(long).toMatchObject({ lineCount: 3000, totalLines: 5000, language: { label: 'Python' } })
  const wide = await readCode(new Blob(['"' + 'x'.repeat(150_000) + '"']), 'a.json')
  expect(wide.notice).toBe('文件较大，已关闭语法高亮')
})

test('a document that cannot be drawn can be downloaded', async () => {
  fetchContent.mockResolvedValue(new Blob(['nothing of the kind']))
  const content = renderHook(() => useFilePreviewBlob({ fileId: 'a', kind: 'docx' }))
  await waitFor(() => expect(content.result.current.blob).toBeDefined())
  const onDownload = vi.fn()
  render(<FilePreviewBody content={content.result.current} fileId="a" filename="信.docx" onDownload={onDownload} />)
  await screen.findByText('Word 预览失败，请下载后查看')
  fireEvent.click(screen.getByRole('button', { name: '下载文件' }))
  expect(onDownload).toHaveBeenCalled()
})

test('symbols of Office fonts are shown on devices without these fonts', () => {
  const page = document.createElement('div')
  page.innerHTML =
    '<style>p.a:before { content: "\uf0b7\\9"; font-family: Symbol; } p.b:before { content: "\uf0d8"; font-family: Wingdings; }</style>' +
    '<p style="font-family: Wingdings">\uf0fc 完成 <span style="font-family: Symbol">\uf061</span></p>'
  replaceOfficeSymbols(page)
  expect(page.querySelector('style')!.textContent).toMatch(/"•\\9".*"➢"/)
  expect(page.querySelector('p')!.textContent).toBe('✔ 完成 α')
})

test('an SVG file is not shown by a blob URL: opened in a tab, it could run scripts with access to the app', async () => {
  const drawing = new Blob(['<svg xmlns="http://www.w3.org/2000/svg"/>'], { type: 'image/svg+xml' })
  render(<PreviewMedia kind="image" name="海边.svg" blob={drawing} />)
  expect((await screen.findByRole<HTMLImageElement>('img')).src).toMatch(/^data:/)
})

test('a hostile Word document runs no script and loads nothing', async () => {
  const file = await readFile('src/previews/fixtures/hostile.docx')
  const { container } = render(<DocxPreview blob={new Blob([file])} />)
  // The document is in a shadow root, so that its styles don't affect the app.
  const pages = await waitFor(() => {
    const { shadowRoot } = container.querySelector('.contain-content > *')!
    expect(shadowRoot?.textContent).toContain('一月')
    return shadowRoot!
  })
  expect(pages.innerHTML).not.toMatch(/javascript:|<iframe|<script|seen\.png/)
  expect(container.querySelector('style')).toBeNull()
})

const large = { passThrough: true, compressionMethod: 8, crc32: 0, uncompressedSize: 210 * 1024 * 1024 }
test.each([
  ['a million paragraphs', 'word/document.xml', '<w:p/>'.repeat(1_000_000), {}],
  ['more than a phone can hold', 'word/media/a.bmp', '', large],
])('a small document that unpacks to %s is not drawn', async (_, name, text, size) => {
  const zip = new ZipWriter(new BlobWriter())
  await zip.add(name, new TextReader(text), size)
  render(<DocxPreview blob={await zip.close()} tooLargeNotice="太多了" />)
  await screen.findByText('太多了')
})

test('a small workbook that unpacks to more than the memory holds is not read', async () => {
  const zip = new ZipWriter(new BlobWriter())
  await zip.add('xl/worksheets/sheet1.xml', new TextReader(''), large)
  await expect(openFirstSheet(await zip.close())).rejects.toThrow(ArchiveTooLarge)
})

test('the limit for paragraphs applies to each slide, not to the whole presentation', async () => {
  const zip = new ZipWriter(new BlobWriter())
  for (const name of ['slide1', 'slide2'])
    await zip.add(`ppt/slides/${name}.xml`, new TextReader('<a:p/>'.repeat(6_000)))
  await expect(checkOfficeFile(await zip.close())).resolves.toBeUndefined()
})

test('an encrypted file of an archive shows an error, and the others can be opened', async () => {
  const zip = new ZipWriter(new BlobWriter())
  await zip.add('说明.txt', new TextReader('你好'))
  await zip.add('锁.txt', new TextReader('秘密'), { password: 'x' })
  const onOpenEntry = vi.fn()
  render(<ZipPreview blob={await zip.close()} onOpenEntry={onOpenEntry} />)
  fireEvent.click(await screen.findByText('锁.txt'))
  await screen.findByText('解压失败，该文件可能已加密')
  fireEvent.click(screen.getByText('说明.txt'))
  await waitFor(() => expect(onOpenEntry).toHaveBeenCalledOnce())
  const [{ blob }] = onOpenEntry.mock.calls[0] as [{ blob: Blob }]
  expect(await blob.text()).toBe('你好')
})

test.each([
  ['Escape', () => fireEvent.keyDown(document.activeElement!, { key: 'Escape' })],
  ['the back action', () => act(() => void runBackInterceptors())],
])('%s leaves an archive in an archive layer by layer', async (_, leave) => {
  const pack = async (name: string, content: Blob) => {
    const zip = new ZipWriter(new BlobWriter())
    await zip.add(name, new BlobReader(content))
    return zip.close()
  }
  const outer = await pack('里面.zip', await pack('信.txt', new Blob(['海边的风'])))
  const onClose = vi.fn()
  render(<FilePreviewSheet open onClose={onClose} fileId="z" filename="外面.zip" loadBlob={async () => outer} />)
  fireEvent.click(await screen.findByText('里面.zip'))
  fireEvent.click(await screen.findByText('信.txt'))
  await screen.findByText('海边的风')
  for (const title of ['里面.zip', '外面.zip']) {
    leave()
    await screen.findByRole('heading', { name: title })
    expect(onClose).not.toHaveBeenCalled()
  }
  leave()
  expect(onClose).toHaveBeenCalledOnce()
})

test('a file of an archive that cannot be shown can be downloaded, except from the private space', async () => {
  const entry = { path: '资料/报告.docx', blob: new Blob(['kaputt']) }
  const draw = (vaultMode: boolean) => (
    <ZipEntryPreview entry={entry} vaultMode={vaultMode} landscape={false} onOpenEntry={vi.fn()} />
  )
  const link = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  const { rerender } = render(draw(false))
  fireEvent.click(await screen.findByRole('button', { name: '下载文件' }))
  await waitFor(() => expect((link.mock.contexts[0] as HTMLAnchorElement).download).toBe('报告.docx'))
  rerender(draw(true))
  expect(screen.queryByRole('button', { name: '下载文件' })).toBeNull()
})

test('PDF pages are drawn in the resolution of the screen, up to a limit for the memory of phones', () => {
  const a4 = { width: 595.28, height: 841.89, displayWidth: 358, pixelRatio: 3 }
  const scale = pdfTargetScale({ ...a4, zoom: 1 })
  expect([Math.floor(a4.width * scale), Math.floor(a4.height * scale)]).toEqual([1074, 1518])
  const zoomed = pdfTargetScale({ ...a4, zoom: 4 })
  expect(a4.width * zoomed * a4.height * zoomed).toBeLessThanOrEqual(6_000_001)
})

test.each([
  [1.3, 1, 1.5],
  [1.3, -1, 1],
  [2, 1, 2.5],
  [3.8, 1, 4],
])('zooming from %f in direction %i leads to %f', (scale, direction, next) => {
  expect(stepZoomScale(scale, direction)).toBe(next)
})

test('an archive that turns out to be too large is fetched only once', async () => {
  const loadBlob = vi.fn(async () => new Blob([new Uint8Array(6_000_000)]))
  const { result } = renderHook(() => useFilePreviewBlob({ fileId: 'a', kind: 'zip', loadBlob }))
  await waitFor(() => expect(result.current.isOversize).toBe(true))
  await act(() => new Promise((done) => setTimeout(done, 30)))
  expect([loadBlob.mock.calls.length, result.current.isOversize]).toEqual([1, true])
})

test('a file that arrives after the session has ended leaves no copy', async () => {
  fetchContent.mockImplementationOnce(async () => {
    await dropPreviews()
    return new Blob(['旧'])
  })
  await loadPreviewContent('信')
  fetchContent.mockResolvedValue(new Blob(['新']))
  expect(await (await loadPreviewContent('信')).text()).toBe('新')
})
