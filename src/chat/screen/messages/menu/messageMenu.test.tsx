import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import type { ChatMessage } from '@/chat/engine/types'
import { apiClient } from '@/core/http/apiClient'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { MessageApi } from '@/services/MessageApi'
import { createTestServer } from '../../../../../server/testServer'
import { ChatMessageItem, type ChatMessageItemProps } from '../ChatMessageItem'

const onQuote = vi.fn()
const messageOf = (fields: Partial<ChatMessage> = {}): ChatMessage => ({
  id: 'm',
  role: 'user',
  type: 'text',
  content: '今天天气很好',
  ...fields,
})
const draw = (fields?: Partial<ChatMessage>, props?: Partial<ChatMessageItemProps>) =>
  render(<ChatMessageItem message={messageOf(fields)} onQuote={onQuote} enableSaveAsNote {...props} />)

const menus = () => screen.queryAllByRole('toolbar')
const entry = (name: string) => screen.findByRole('button', { name })

type Place = readonly [x: number, y: number]
const fingers = (...places: Place[]) => ({ touches: places.map(([clientX, clientY]) => ({ clientX, clientY })) })
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

beforeEach(async () => {
  onQuote.mockClear()
  vi.spyOn(toast, 'error')
  vi.spyOn(toast, 'success')
  // Loads the code of the menu in advance. In the app, the first touch loads it.
  await import('./MessageTools')
})
afterEach(() => vi.useRealTimers())

describe('on a phone', () => {
  beforeEach(() => {
    vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(390)
    vi.useFakeTimers({ now: new Date(2026, 2, 12), shouldAdvanceTime: false })
  })

  test.each([
    ['a finger that rests', [[100, 100]], 450, 1],
    ['a finger that is lifted early', [[100, 100]], 440, 0],
    [
      'a finger that moves 11 px',
      [
        [100, 100],
        [111, 100],
      ],
      450,
      0,
    ],
    [
      'a finger that moves 10 px',
      [
        [100, 100],
        [100, 110],
      ],
      450,
      1,
    ],
  ] as [string, Place[], number, number][])(
    'the menu opens only after a long press: %s',
    async (_, [first, ...path], ms, count) => {
      draw()
      const bubble = screen.getByText('今天天气很好')
      fireEvent.touchStart(bubble, fingers(first!))
      for (const place of path) fireEvent.touchMove(bubble, fingers(place))
      await wait(ms)
      fireEvent.touchEnd(bubble, { touches: [], changedTouches: fingers(first!).touches })
      await wait(500)
      expect(menus()).toHaveLength(count)
    },
  )

  test('a finger that drags something within the message opens nothing', async () => {
    draw()
    const bubble = screen.getByText('今天天气很好')
    bubble.addEventListener('touchmove', (move) => move.stopPropagation())
    fireEvent.touchStart(bubble, fingers([100, 100]))
    fireEvent.touchMove(bubble, fingers([100, 140]))
    await wait(500)
    expect(menus()).toHaveLength(0)
  })

  test('a pinch opens no menu, although the browser reports a long press', async () => {
    draw()
    const bubble = screen.getByText('今天天气很好')
    fireEvent.touchStart(bubble, fingers([100, 100]))
    fireEvent.touchStart(bubble, fingers([100, 100], [150, 150]))
    await wait(600)
    fireEvent.contextMenu(bubble)
    await wait(0)
    expect(menus()).toHaveLength(0)
    await wait(600)
    fireEvent.contextMenu(bubble)
    await wait(0)
    expect(menus()).toHaveLength(1)
  })

  test('text that the browser itself has selected gets the browser’s own menu', async () => {
    draw()
    const bubble = screen.getByText('今天天气很好')
    getSelection()!.selectAllChildren(bubble)
    expect(fireEvent.contextMenu(bubble)).toBe(true)
    await wait(0)
    expect(menus()).toHaveLength(0)
    expect(getSelection()!.toString()).toBe('今天天气很好')
    getSelection()!.removeAllRanges()
  })

  test.each([
    [
      '64 px to the left',
      [
        [-30, 0],
        [-64, 0],
      ],
      true,
    ],
    [
      '60 px',
      [
        [-30, 0],
        [-60, 0],
      ],
      false,
    ],
    [
      'there and back',
      [
        [-80, 0],
        [-20, 0],
      ],
      false,
    ],
    [
      'a diagonal',
      [
        [-20, 20],
        [-90, 90],
      ],
      false,
    ],
  ] as [string, Place[], boolean][])('a swipe quotes or springs back: %s', async (_, path, quotes) => {
    draw({ content: '密码：Hunter2secret!' })
    const bubble = screen.getByText(/密码/)
    fireEvent.touchStart(bubble, fingers([300, 100]))
    for (const [dx, dy] of path) fireEvent.touchMove(bubble, fingers([300 + dx, 100 + dy]))
    fireEvent.touchEnd(bubble, { touches: [], changedTouches: fingers([0, 0]).touches })
    expect(onQuote).toHaveBeenCalledTimes(quotes ? 1 : 0)
    if (quotes) expect(onQuote.mock.calls[0]![0]).toMatchObject({ id: 'm', role: 'user' })
  })

  test('a swipe that begins in a wide table moves the table', () => {
    draw({ content: '| 日子 | 步数 |\n|---|---|\n| 周一 | 8000 |' })
    const cell = screen.getByText('8000')
    const scroller = cell.closest('table')!.parentElement!
    scroller.style.overflowX = 'auto'
    vi.spyOn(scroller, 'scrollWidth', 'get').mockReturnValue(800)
    fireEvent.touchStart(cell, fingers([300, 100]))
    fireEvent.touchMove(cell, fingers([210, 100]))
    fireEvent.touchEnd(cell, { touches: [], changedTouches: fingers([210, 100]).touches })
    expect(onQuote).not.toHaveBeenCalled()
  })
})

describe('on a desktop', () => {
  test('only one menu is open at a time, and the back action closes it', async () => {
    render(
      <>
        <ChatMessageItem message={messageOf()} onQuote={onQuote} />
        <ChatMessageItem message={messageOf({ id: 'n', content: '第二条' })} onDelete={vi.fn()} />
      </>,
    )
    fireEvent.contextMenu(screen.getByText('今天天气很好'))
    await entry('引用')
    fireEvent.contextMenu(screen.getByText('第二条'))
    await entry('删除')
    expect(menus()).toHaveLength(1)
    await waitFor(() => {
      act(() => void runBackInterceptors())
      expect(menus()).toHaveLength(0)
    })
  })

  test.each([
    [{ content: '**密码**：Hunter2secret!' }, '**密码**：Hunter2secret!'],
    [{ type: 'image', content: '', imageUrl: '/a.webp' }, undefined],
    [{ type: 'voice', content: '买了洋甘菊', voiceText: '嗯买了洋甘菊', audioUrl: '/a.mp3' }, '买了洋甘菊'],
    [{ type: 'voice', content: '买了洋甘菊', audioUrl: '/a.mp3', privacyLocked: true }, undefined],
    [{ type: 'voice', content: '识别失败', audioUrl: '/a.mp3' }, undefined],
    [
      { type: 'card', role: 'assistant', content: '', card: { type: 'call', durationSec: 65 } },
      '通话记录，时长 1 分 5 秒',
    ],
  ] as [Partial<ChatMessage>, string | undefined][])('copies the text as it was written: %o', async (fields, text) => {
    const writeText = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue(undefined)
    const { container } = draw(fields)
    fireEvent.contextMenu(container.querySelector('[data-message-id] .relative')!)
    fireEvent.click(await entry('复制'))
    if (text) await waitFor(() => expect(writeText).toHaveBeenCalledWith(text))
    else await waitFor(() => expect(toast.error).toHaveBeenCalledWith('没有可复制的文字'))
    await waitFor(() => expect(menus()).toHaveLength(text ? 0 : 1))
  })

  test('in a dialog, the copy button is inside the dialog, where it can be pressed; Escape ends only the selection', async () => {
    const line = { left: 10, right: 90, top: 100, bottom: 120, width: 80, height: 20 }
    Range.prototype.getClientRects = () => [line] as unknown as DOMRectList
    render(
      <div role="dialog">
        <ChatMessageItem message={messageOf()} />
      </div>,
    )
    fireEvent.contextMenu(screen.getByText('今天天气很好'))
    fireEvent.click(await entry('选择文字'))
    await waitFor(() => expect(menus()).toHaveLength(0))
    expect(screen.getByRole('dialog').contains(screen.getByText('复制'))).toBe(true)
    expect(getSelection()!.toString()).toBe('今天天气很好')
    const leaveDialog = vi.fn()
    document.addEventListener('keydown', leaveDialog, true)
    fireEvent.keyDown(screen.getByText('今天天气很好'), { key: 'Escape' })
    document.removeEventListener('keydown', leaveDialog, true)
    expect(screen.queryByText('复制')).toBeNull()
    expect(leaveDialog).not.toHaveBeenCalled()
  })

  test('a message is saved as a jotting only once, also offline', async () => {
    const server = createTestServer()
    vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
    const { token, user } = await server.signIn()
    apiClient.setToken(token)
    localStorage.setItem('userId', user.id)
    draw()
    const save = async () => {
      fireEvent.contextMenu(screen.getByText('今天天气很好'))
      fireEvent.click(await entry('存为随记'))
    }
    await save()
    await save()
    await waitFor(() => expect(toast.success).toHaveBeenCalledWith('已保存到随记', expect.anything()))
    expect(server.records('messages', user.id)).toMatchObject([{ content: '今天天气很好', source: 'daily_note' }])
    server.fail({ path: '/messages', drop: true })
    await save()
    await waitFor(() =>
      expect(toast.success).toHaveBeenLastCalledWith('随记已保存到本机，联网后同步', expect.anything()),
    )
  })

  test('an edit that could not be saved stays in the field', async () => {
    const onEdit = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(undefined)
    draw({ type: 'voice', content: '', voiceText: '我叫小明', audioUrl: '/a.mp3' }, { onEdit })
    fireEvent.contextMenu(screen.getByRole('group').querySelector('.relative')!)
    fireEvent.click(await entry('编辑'))
    const field = await screen.findByRole<HTMLTextAreaElement>('textbox')
    expect(field.value).toBe('我叫小明')
    fireEvent.change(field, { target: { value: ' 我叫晓明 ' } })
    fireEvent.keyDown(field, { key: 'Enter', ctrlKey: true })
    await screen.findByText('保存失败，请重试')
    expect(field.value).toBe(' 我叫晓明 ')
    fireEvent.click(screen.getByRole('button', { name: '保存' }))
    await waitFor(() => expect(screen.queryByRole('textbox')).toBeNull())
    expect(onEdit.mock.calls).toEqual([
      ['m', '我叫晓明'],
      ['m', '我叫晓明'],
    ])
  })
  test.each([
    ['nothing was changed here', '买牛奶', '买牛奶', []],
    ['it was changed here too', '买牛奶', '去买牛奶', [['m', '去买牛奶、鸡蛋']]],
    [
      'but not over a text that was typed before the speech was recognised',
      '语音识别中...',
      '买面包',
      [['m', '买面包']],
    ],
  ])('an edit keeps what another device has written meanwhile: %s', async (_, content, written, saved) => {
    vi.spyOn(MessageApi, 'getById').mockResolvedValue({ id: 'm', type: 'voice', content: '买牛奶、鸡蛋' } as never)
    const onEdit = vi.fn()
    draw({ type: 'voice', audioUrl: '/a.mp3', content }, { onEdit })
    fireEvent.contextMenu(screen.getByText(content))
    fireEvent.click(await entry('编辑'))
    fireEvent.change(await screen.findByRole('textbox'), { target: { value: written } })
    fireEvent.click(screen.getByRole('button', { name: '保存' }))
    await waitFor(() => expect(screen.queryByRole('textbox')).toBeNull())
    expect(onEdit.mock.calls).toEqual(saved)
  })
})
