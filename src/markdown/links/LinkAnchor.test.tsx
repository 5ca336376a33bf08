import { fireEvent, render, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { MarkdownInternalLink } from '../MarkdownLinks'
import { LinkAnchor } from './LinkAnchor'

afterEach(() => vi.restoreAllMocks())

const bare = (url: string) => (
  <LinkAnchor href={url} text={url}>
    {url}
  </LinkAnchor>
)

test('links to the same page request its title once and show it with the host; no title is requested for a local address', async () => {
  const get = vi.spyOn(apiClient, 'get').mockResolvedValue({ title: '首页' })
  const url = 'https://example.com/first'
  render(
    <>
      {bare(url)}
      {bare(url)}
      {bare('http://192.168.1.1/')}
      <LinkAnchor href={url} text="自己的字">
        自己的字
      </LinkAnchor>
    </>,
  )
  expect((await screen.findAllByText('首页 · example.com')).length).toBe(2)
  expect(screen.getByText('自己的字')).toBeTruthy()
  expect(get.mock.calls).toEqual([['/link-preview', { url }]])
})

test('selecting words of a link does not open it', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  render(
    <LinkAnchor href="https://example.com/map" text="江边的路线图">
      江边的路线图
    </LinkAnchor>,
  )
  const words = screen.getByText('江边的路线图')
  getSelection()!.selectAllChildren(words)
  fireEvent.click(words)
  expect(open).not.toHaveBeenCalled()
  getSelection()!.removeAllRanges()
  fireEvent.click(words)
  expect(open).toHaveBeenCalledOnce()
})

test('a web link in a diary opens in a new tab, and the app stays on its page', () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  render(
    <MarkdownInternalLink href="https://example.com/map" text="路线图">
      路线图
    </MarkdownInternalLink>,
  )
  // `fireEvent` returns false because `preventDefault` was called. Otherwise the browser would open the link in the
  // app's own tab.
  expect(fireEvent.click(screen.getByText('路线图'))).toBe(false)
  expect(open).toHaveBeenCalledOnce()
})
