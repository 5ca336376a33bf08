import { fireEvent, render, screen } from '@testing-library/react'
import { DiaryText } from './DiaryText'

test.each([
  ['the whole text', 'body', '江面**起雾**了'],
  ['a part of a bold word', 'strong', '**起雾**'],
])('copying %s takes its formats along, but not the number of jottings', (_, selected, markdown) => {
  render(<DiaryText content="江面**起雾**了" refs={[{ anchor: '江面', ids: ['1', '2'] }]} onOpenSources={vi.fn()} />)
  const paragraph = screen.getByText(/江面/)
  const setData = vi.fn()
  document.getSelection()!.selectAllChildren(paragraph.querySelector(selected) ?? paragraph)
  fireEvent.copy(paragraph, { clipboardData: { setData } })
  expect(Object.fromEntries(setData.mock.calls)).toEqual({
    'text/plain': markdown.replaceAll('*', ''),
    'text/html': `<p>${markdown.replace(/\*\*(.*)\*\*/, '<strong>$1</strong>')}</p>\n`,
    'application/x-diary-markdown': markdown,
  })
})
