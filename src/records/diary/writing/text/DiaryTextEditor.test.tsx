import { DiaryTextEditor } from './DiaryTextEditor'

test('"undo" takes back what was written here, and leaves what another device wrote', () => {
  const editor = new DiaryTextEditor()
  const onChange = vi.fn<(text: string) => void>()
  editor.mount(document.body, { text: '早上', hint: '', onChange, onOpenPicture: vi.fn(), onPhotos: vi.fn() })
  editor.insert('，晚上')
  editor.show('昨夜有雨\n\n早上，晚上')
  editor.undo()
  expect(onChange).toHaveBeenLastCalledWith('昨夜有雨\n\n早上')
})
