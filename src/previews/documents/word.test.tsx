import { render, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { cell, field, paragraph, run, table, wordFile } from '../fixtures/wordFile'
import { DocxPreview } from './DocxPreview'

test.each([
  ['a filled cell of a form', table(`<w:tr>${cell('姓名')}${field(cell('林溪'))}</w:tr>`), '姓名林溪'],
  ['a filled row of a form', table(field(`<w:tr>${cell('电话')}</w:tr>`)), '电话'],
  [
    'the number of a caption',
    paragraph(run('图 ') + `<w:fldSimple w:instr="SEQ 图">${run('3')}</w:fldSimple>`),
    '图 3',
  ],
  [
    'text with a direction of its own',
    paragraph(`<w:bdo w:val="ltr">${run('138')}</w:bdo><w:dir>${run('0013')}</w:dir>`),
    '1380013',
  ],
  [
    'text in a custom XML element',
    `<w:customXml w:element="a"><w:customXmlPr/>${paragraph(run('半句话'))}</w:customXml>`,
    '半句话',
  ],
  [
    'text that Word for Mac stores in two versions',
    paragraph(
      `<ve:AlternateContent xmlns:ve="http://schemas.openxmlformats.org/markup-compatibility/2006"><ve:Choice Requires="wps"/><ve:Fallback>${run('旧式')}</ve:Fallback></ve:AlternateContent>`,
    ),
    '旧式',
  ],
  ['text that was moved', paragraph(`<w:moveTo w:id="1">${run('新的位置')}</w:moveTo>`), '新的位置'],
  [
    'text boxes that were grouped',
    paragraph(
      `<w:r><w:pict><v:group><v:shape><v:textbox><w:txbxContent>${paragraph(run('便签'))}</w:txbxContent></v:textbox></v:shape></v:group></w:pict></w:r>`,
    ),
    '便签',
  ],
])('a Word document shows %s', async (_, body, words) => {
  expect((await draw(await wordFile(body))).textContent).toContain(words)
})

test('a web page that was saved as Word is not shown as an empty document', async () => {
  appLogger.enableConsoleLog = false
  const { findByText } = render(<DocxPreview blob={await wordFile(`<w:altChunk r:id="r0"/>${paragraph(run(''))}`)} />)
  await findByText('Word 预览失败，请下载后查看')
})

async function draw(blob: Blob): Promise<ShadowRoot> {
  const { container } = render(<DocxPreview blob={blob} />)
  return waitFor(() => {
    const { shadowRoot } = container.querySelector('.contain-content > *')!
    expect(shadowRoot?.querySelector('section')).toBeTruthy()
    return shadowRoot!
  })
}
