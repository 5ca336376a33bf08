import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { ChatComposer } from '../ChatComposer'
import { richText, type RichTextAreaProps } from './richTextArea'

const Area = ({ text, onChange }: RichTextAreaProps) => (
  <textarea aria-label="正文" value={text} onChange={({ target }) => onChange(target.value)} />
)

function Composer({ onSend }: { onSend: () => void }) {
  const [input, setInput] = useState('一\n二\n三\n四')
  return <ChatComposer input={input} setInput={setInput} draftKey="chat" onSend={onSend} />
}

test('the large editor stays open when a long text is shortened, sends the remaining text and closes', async () => {
  vi.spyOn(HTMLTextAreaElement.prototype, 'scrollHeight', 'get').mockImplementation(function (
    this: HTMLTextAreaElement,
  ) {
    return 26 + 22 * this.value.split('\n').length
  })
  richText.Area = Area
  const onSend = vi.fn()
  render(<Composer onSend={onSend} />)
  fireEvent.click(await screen.findByTitle('放大编辑（富文本）'))
  fireEvent.change(screen.getByLabelText('正文'), { target: { value: '一' } })
  expect(screen.getByLabelText<HTMLTextAreaElement>('正文').value).toBe('一')
  fireEvent.click(screen.getByTestId('rich-editor-send-button'))
  expect(onSend).toHaveBeenCalledOnce()
  expect(screen.queryByLabelText('正文')).toBeNull()
  expect(screen.queryByTitle('放大编辑（富文本）')).toBeNull()
})
