/*
 * Checks when a bubble folds its text, and how the expanded state behaves when the text changes.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { MessageBubble } from './MessageBubble'

/** The test environment has no layout. So in these tests, an element is as high as the number in its text. */
beforeEach(() => {
  // A `function` is needed here, because an arrow function would not receive the measured element
  // as `this`. Text without digits has the height 0.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockImplementation(function (this: Element) {
    return { height: Number(/\d+/.exec(this.textContent ?? '')?.[0] ?? 0) } as DOMRect
  })
})

const toggle = () => screen.queryByRole('button')?.textContent

// 328 and 329 mark the two sides of the threshold. The last text is tall enough, but a card marker
// turns folding off.
test.each([
  { content: '328', shows: undefined },
  { content: '329', shows: '查看更多' },
  { content: '900 [[card:todo:t]]', shows: undefined },
])('only a text that is much too tall is folded: $content', ({ content, shows }) => {
  render(<MessageBubble content={content} />)
  expect(toggle()).toBe(shows)
})

test('an expanded text stays expanded while it remains long', () => {
  const { rerender, container } = render(<MessageBubble content="900 一" />)
  const box = () => container.querySelector<HTMLElement>('.overflow-clip')?.style.maxHeight
  expect(box()).toBe('320px')
  fireEvent.click(screen.getByText('查看更多'))
  expect([toggle(), box()]).toEqual(['收起', undefined])
  rerender(<MessageBubble content="950 二" />)
  expect(toggle()).toBe('收起')
  // The short text ends the expanded state, so the next long one starts folded again.
  rerender(<MessageBubble content="20 三" />)
  rerender(<MessageBubble content="900 四" />)
  expect([toggle(), box()]).toEqual(['查看更多', '320px'])
})

test('a reply that was read while streaming is shown expanded', () => {
  render(<MessageBubble content="900" isUser={false} initialExpanded />)
  expect(toggle()).toBe('收起')
})
