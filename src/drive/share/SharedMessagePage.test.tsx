/*
 * Tests the page that loads a share from the token in its address, and the component that renders
 * a single message. The page tests replace the address, `fetch` and the network monitor before
 * they render, so no server or real connection is involved. The message tests pass props directly
 * and compare the visible text.
 */
import { act, render, screen } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import type { PublicMessageShare, PublicSharedMessage } from '@/services/PublicSharesApi'
import { SharedMessage } from './SharedMessage'
import { SharedMessagePage } from './SharedMessagePage'

const share: PublicMessageShare = {
  title: '周日去湖边',
  authorName: '林晚',
  messageCount: 1,
  sharedAt: '2026-03-12T13:06:00Z',
  messages: [{ id: 'a', role: 'user', createdAt: '2026-03-12T12:31:00Z', content: '帮我排一下' }],
}

// The first row answers with 200, so its text has to come from the missing token and not from a
// failed response.
test.each([
  ['/share/message', 200, '缺少分享口令'],
  ['/share/message?token=gone', 404, '分享已失效或不存在'],
  ['/share/message?token=t', 500, '暂时打不开，请稍后重试'],
])('a link that cannot be opened shows the reason: %s, %s', async (address, status, text) => {
  window.history.replaceState(null, '', address)
  vi.stubGlobal('fetch', async () => Response.json({}, { status }))
  render(<SharedMessagePage />)
  await screen.findByText(text)
  // Only the server error offers a retry. The missing token and the 404 don't.
  expect(screen.queryAllByText('重试')).toHaveLength(status === 500 ? 1 : 0)
})

test('a share opens by itself when the connection is back, and stays readable offline', async () => {
  window.history.replaceState(null, '', '/share/message?token=t')
  const fetch = vi.fn(async () => Response.json(share))
  vi.stubGlobal('fetch', fetch)
  // Holds one function per subscription, with which the test announces a change to that listener.
  const tellLink: (() => void)[] = []
  vi.spyOn(networkStatusMonitor, 'subscribe').mockImplementation((listener) => {
    tellLink.push(() => listener(networkStatusMonitor.get()))
    return () => undefined
  })
  const canRequest = vi.spyOn(networkStatusMonitor, 'canRequest')
  // The new value is set before the listeners run, so that they find it when they ask again. `act`
  // applies the resulting renders before the next check.
  const setLink = (isUp: boolean) => {
    canRequest.mockReturnValue(isUp)
    act(() => tellLink.forEach((tell) => tell()))
  }
  // Nothing has subscribed yet, so this only sets what the first render will find.
  setLink(false)
  render(<SharedMessagePage />)
  screen.getByText('分享内容需要联网')
  expect(fetch).not.toHaveBeenCalled()
  setLink(true)
  await screen.findByText('帮我排一下')
  // The message has already loaded, so going offline must leave it on screen.
  setLink(false)
  screen.getByText('周日去湖边')
})

// Text of neighbouring elements is joined without a space, so the file row expects the name
// directly followed by 1536 / 1024 = 1.5 KB. The last row expects the audio player's dash right
// after the words.
test.each<[Partial<PublicSharedMessage>, string]>([
  [{ content: '记好了 [[card:todo:1]]' }, '记好了'],
  [{ cardType: 'goal' }, '[卡片内容]'],
  [{}, '[该条消息暂不可展示]'],
  [{ file: { url: '/f', filename: '计划.pdf', size: 1536 } }, '计划.pdf1.5 KB'],
  [{ file: { url: '/f' } }, '文件'],
  [{ role: 'user', content: '别安排上山', voiceText: '别安排上山', audio: { url: '/a.mp3' } }, '别安排上山—'],
])('shows text, files or a placeholder: %o', (fields, text) => {
  const { container } = render(<SharedMessage message={{ id: 'a', role: 'assistant', createdAt: '', ...fields }} />)
  // Removes the assistant's name, which is shown above messages that aren't from the user.
  expect(container.textContent!.replace('小汐', '')).toContain(text)
})

test('the placeholder text of a photo or a file is not shown next to it', () => {
  const message = { id: 'a', role: 'user', createdAt: '' } as const
  const { container } = render(
    <SharedMessage message={{ ...message, content: '[图片]', images: [{ url: '/a.png' }] }} />,
  )
  // The whole text must be empty, which also requires that an empty `createdAt` prints nothing.
  expect(container.textContent).toBe('')
  render(<SharedMessage message={{ ...message, content: '计划.pdf', file: { url: '/f', filename: '计划.pdf' } }} />)
  // Both renders are still in the document, but the first has no text, so the one match is the
  // file link.
  expect(screen.getAllByText('计划.pdf')).toHaveLength(1)
})
