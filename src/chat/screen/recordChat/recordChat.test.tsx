/*
 * Checks how a conversation finds its diary or goal and what it does when this record is late,
 * deleted, unreadable or synced under a new id. Most tests run the hook `useChatSessionContext`
 * with mocked reads; the later ones render `RecordChat`, and the last sends real requests to a
 * test server. The query cache is shared by the tests, so they sign in as different users to keep
 * their entries apart.
 */
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { ApiError } from '@/core/http/ApiError'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { createTestServer } from '../../../../server/testServer'
import { QuickChatReference } from './QuickChatReference'
import { RecordChat } from './RecordChat'
import { useChatSessionContext } from './useChatSessionContext'
// The app loads this module lazily. It is imported here, so that no test times out on a busy machine.
import '../messages/ChatMessageList'

/**
 * The 300 characters exceed the card's limit of 200, so a test can tell the shortened text from
 * the full one.
 */
const diary = (fields: Partial<DiaryEntry> = {}) =>
  ({ id: 'd', content: '江'.repeat(300), date: '2026-03-12', ...fields }) as DiaryEntry
const signInAs = (userId: string) => {
  apiClient.setToken(userId)
  localStorage.setItem('userId', userId)
}
const open = (sessionId: string) => renderHook(useChatSessionContext, { initialProps: sessionId })

beforeEach(() => {
  // Months count from zero, so this is 12 March 2026, 21:00. Only the date is mocked, because fake
  // timers aren't enabled; `waitFor` can therefore still wait in real time.
  vi.setSystemTime(new Date(2026, 2, 12, 21))
  vi.spyOn(GoalsApi, 'getById').mockResolvedValue({ id: 'g', title: '多看海', targetDate: '2026-04-01' } as Goal)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test.each([
  ['2026-03-12', '今天的日记'],
  ['2026-03-11', '昨天的日记'],
  ['2026-03-03', '3月3日的日记'],
  ['2025-03-03', '2025年3月3日的日记'],
])('a chat about the diary of %s', async (date, title) => {
  // All cases open the same session. The date serves as the user's id, so no case sees the cached
  // diary of the one before.
  signInAs(date)
  vi.spyOn(DiariesApi, 'getById').mockResolvedValue(diary({ date }))
  const { result } = open('diary:d')
  await waitFor(() => expect(result.current.title).toBe(title))
  expect((result.current.initialCard!.content as string).length).toBe(200)
  expect(result.current.diaryContext!.content!.length).toBe(300)
})

test('a diary that arrives late does not appear in the goal’s chat, and nothing is left for the next user', async () => {
  signInAs('lin')
  // Keeps the promise's `resolve`, so the test decides when the diary arrives.
  let answer!: (entry: DiaryEntry) => void
  vi.spyOn(DiariesApi, 'getById').mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const { result, rerender } = open('diary:d')
  rerender('goal:g')
  await waitFor(() => expect(result.current.title).toBe('多看海'))
  await act(async () => answer(diary()))
  // The card needs the date to show how many days are left.
  expect(result.current).toMatchObject({ goalContext: { id: 'g' }, initialCard: { targetDate: '2026-04-01' } })
  expect(result.current.diaryContext).toBeUndefined()

  signInAs('zhou')
  // With a failing read, a goal could only come from what the previous user left in the cache.
  vi.mocked(GoalsApi.getById).mockRejectedValue(new Error('not yours'))
  const next = open('goal:g').result
  // Checked directly after the first render, before the rejected read can have any effect.
  expect(next.current.title).toBeUndefined()
  await waitFor(() => expect(next.current.isLoading).toBe(false))
  expect(next.current.goalContext).toBeUndefined()
  // This session has no record id, so nothing is read and the title comes from the scene.
  expect(open('goal-create').result.current).toMatchObject({ title: '目标教练', isLoading: false })
})

test('a diary that was deleted elsewhere is not shown from the cache', async () => {
  signInAs('chen')
  const read = vi.spyOn(DiariesApi, 'getById').mockResolvedValue(diary())
  const before = open('diary:gone')
  await waitFor(() => expect(before.result.current.diary).toBeDefined())
  before.unmount()
  vi.setSystemTime(new Date(2026, 2, 12, 22))
  read.mockRejectedValue(new ApiError('日记不存在', 404))
  const { result } = open('diary:gone')
  // The cached diary is still there at first. It goes away when the read fails with 404.
  expect(result.current.diary).toBeDefined()
  await waitFor(() => expect(result.current.diary).toBeUndefined())
})

test('the card of a goal that is deleted while its chat is open says so', async () => {
  signInAs('wu')
  // Answers only the first read, which gives the chat a goal that can be deleted afterwards.
  vi.spyOn(GoalsApi, 'getById').mockResolvedValueOnce({ id: 'g', title: '多看海' } as Goal)
  const { result } = open('goal:g')
  await waitFor(() => expect(result.current.initialCard).toMatchObject({ title: '多看海' }))
  vi.mocked(GoalsApi.getById).mockRejectedValue(new ApiError('目标不存在', 404))
  // The hook stays mounted, so this change makes it read the goal again and meet the 404.
  act(() => recordsChanged('goals'))
  await waitFor(() => expect(result.current.initialCard).toMatchObject({ deleted: true }))
})

// In the first case the session changes from "goal:local_1" to "goal:g1", and only the `clientId`
// "c1" connects the two visits. In the second the session stays the same, but the first visit has
// no record and stores the text under the session's id.
test.each([
  ['a goal created offline is still there after the goal is synced', 'local_1', { id: 'local_1', clientId: 'c1' }],
  ['a goal that could not be loaded is still there at the next visit', 'g1', undefined],
])('a text in the chat about %s', async (_, firstId, goal) => {
  signInAs(firstId)
  vi.mocked(GoalsApi.getById).mockImplementation(() =>
    goal ? Promise.resolve({ ...goal, title: '多看海' } as Goal) : Promise.reject(new Error('busy')),
  )
  const Chat = ({ id }: { id: string }) => {
    const context = useChatSessionContext(`goal:${id}`)
    // `RecordChat` fixes its storage keys at its first render, so it must not be rendered before
    // the read has ended.
    return context.isLoading ? null : <RecordChat sessionId={`goal:${id}`} context={context} />
  }
  const field = () => screen.findByRole<HTMLTextAreaElement>('textbox')
  const { unmount } = render(<Chat id={firstId} />)
  fireEvent.change(await field(), { target: { value: '怎么开始？' } })
  // The draft has to be in the storage before the chat is unmounted, or the second visit would
  // have nothing to restore.
  await waitFor(() => expect(JSON.stringify(localStorage)).toContain('怎么开始？'))
  unmount()
  vi.mocked(GoalsApi.getById).mockResolvedValue({ id: 'g1', clientId: 'c1', title: '多看海' } as Goal)
  render(<Chat id="g1" />)
  expect((await field()).value).toBe('怎么开始？')
})

test('a diary with an insight is labelled as one', () => {
  render(<QuickChatReference diary={diary({ content: '**最近**常去江边', tags: ['星图洞察'] })} />)
  expect(screen.getByRole('group').textContent).toBe('引用星图洞察 · 3月12日最近常去江边')
})

test('each question is sent with the record that its conversation is about', async () => {
  // Removes the mocked date and the `GoalsApi` spy from `beforeEach`, because this test talks to a
  // server.
  vi.useRealTimers()
  vi.restoreAllMocks()
  const server = createTestServer()
  const asked: string[] = []
  // Notes the `context` parameter of each chat request, then passes the request on to the test
  // server.
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.includes('/chat/stream')) asked.push(new URL(url).searchParams.get('context') ?? '')
    return server.fetch(url, init)
  })
  const { token, user } = await server.signIn()
  signInAs(user.id)
  // Must follow `signInAs`, which has set the user's id as the token.
  apiClient.setToken(token)
  const chat = (goalId: string, title?: string) => (
    <RecordChat
      key={goalId}
      sessionId={`goal:${goalId}`}
      context={{ initialCard: null, goalContext: title ? { id: goalId, title } : undefined }}
      showHeader={false}
    />
  )
  const ask = async (text: string) => {
    await screen.findAllByRole('group')
    fireEvent.change(screen.getByRole('textbox'), { target: { value: text } })
    fireEvent.click(screen.getByTestId('chat-send-button'))
  }
  const { rerender } = render(chat('first', '多看海'))
  await ask('怎么开始')
  await waitFor(() => expect(asked).toHaveLength(1))
  // This goal was deleted, but the user can still ask about it.
  rerender(chat('second'))
  await ask('那这个呢')
  await waitFor(() => expect(asked).toHaveLength(2))
  // The second chat has no `goalContext`, yet its request still names the goal.
  expect(asked.map((context) => (JSON.parse(context) as { goalId: string }).goalId)).toEqual(['first', 'second'])
  // Waits for the end of the reply, so that it doesn't continue after the test.
  await waitFor(() => expect(document.querySelector('[aria-live]')?.textContent).toBeTruthy())
})
