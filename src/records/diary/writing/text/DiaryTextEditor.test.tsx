import { fireEvent, screen } from '@testing-library/react'
import { DiaryTextEditor } from './DiaryTextEditor'

test('"undo" reverts what was typed here, and keeps what another device has written', () => {
  const editor = new DiaryTextEditor()
  const onChange = vi.fn<(text: string) => void>()
  editor.mount(document.body, { text: '早上', hint: '', onChange, onOpenPicture: vi.fn(), onPhotos: vi.fn() })
  editor.insert('，晚上')
  editor.show('昨夜有雨\n\n早上，晚上')
  editor.undo()
  expect(onChange).toHaveBeenLastCalledWith('昨夜有雨\n\n早上')
})

test('speech that is transcribed after the page was left is still reported', () => {
  const onLateText = vi.fn<(join: (now: string) => string) => void>()
  const editor = new DiaryTextEditor()
  const leave = editor.mount(document.body, {
    text: '早上',
    hint: '',
    onChange: vi.fn(),
    onLateText,
    onOpenPicture: vi.fn(),
    onPhotos: vi.fn(),
  })
  leave()
  editor.insert('，晚上')
  const [join] = onLateText.mock.lastCall!
  expect(['早上', '早上和中午', ''].map(join)).toEqual(['早上，晚上', '早上和中午\n\n，晚上', '，晚上'])
})

test.each([
  ['江面', '江'],
  ['**江面**', '**江**'],
  ['- 江面\n- ', '- 江面\n'],
])('Backspace deletes the last letter or list item of %j, and no single mark', (text, rest) => {
  const onChange = vi.fn()
  const editor = new DiaryTextEditor()
  editor.mount(document.body, { text, hint: '', onChange, onOpenPicture: vi.fn(), onPhotos: vi.fn() })
  editor.toggleMark('italic')
  fireEvent.keyDown(screen.getAllByRole('textbox').at(-1)!, { key: 'Backspace', keyCode: 8 })
  expect(onChange).toHaveBeenLastCalledWith(rest)
})

test('cut text has no marks in other programs, and keeps its formats in a diary', () => {
  const text = '- **江面**起雾\n\n3*4 ==米== '
  const onChange = vi.fn()
  new DiaryTextEditor().mount(document.body, { text, hint: '', onChange, onOpenPicture: vi.fn(), onPhotos: vi.fn() })
  const field = screen.getAllByRole('textbox').at(-1)!
  const copied = new Map<string, string>()
  const clipboardData = {
    files: [],
    setData: (type: string, data: string) => copied.set(type, data),
    getData: (type: string) => copied.get(type) ?? '',
  }
  fireEvent.keyDown(field, { key: 'a', ctrlKey: true, keyCode: 65 })
  fireEvent.cut(field, { clipboardData })
  expect(onChange).toHaveBeenLastCalledWith('')
  expect(copied.get('text/plain')).toBe('江面起雾\n\n3*4 米 ')
  expect(copied.get('text/html')).toBe('<ul>\n<li><strong>江面</strong>起雾</li>\n</ul>\n<p>3*4 <mark>米</mark></p>\n')
  fireEvent.paste(field, { clipboardData })
  expect(onChange).toHaveBeenLastCalledWith(text)
})
