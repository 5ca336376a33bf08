import { render, screen } from '@testing-library/react'
import { WebPageFrame } from './WebPageFrame'

test('an open web page keeps its input when it is renamed', () => {
  const shown = (title: string) => <WebPageFrame title={title} html="<input>" />
  const { rerender } = render(shown('夜跑'))
  const frame = screen.getByTitle<HTMLIFrameElement>('夜跑')
  const document = frame.srcdoc
  rerender(shown('滨江夜跑'))
  // The browser loads the page again if the document changes.
  expect(screen.getByTitle('滨江夜跑')).toBe(frame)
  expect(frame.srcdoc).toBe(document)
})
