/*
 * Drives the page composer through its visible controls and checks what ends up in the handoff
 * store, in the field and in the mocked router. No chat is rendered here, so a message counts as
 * sent once it waits in the store, and a test that needs the chat's confirmation settles the
 * handoff itself. Storage, recorded navigation and waiting handoffs are reset before each test.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { restoreUnsentTexts, setUnsentTextsAside } from '@/chat/engine/drafts/chatDrafts'
import { settleChatHandoff, useChatHandoffStore } from '@/chat/screen/promptSheet/chatHandoff'
import { appRouter } from '@/core/navigation/appRouter'
import { ItemLocks } from '@/core/storage/ItemLocks'
import { UserSkillsApi } from '@/services/UserSkillsApi'
import { OFFICIAL_SKILLS } from '../../../server/resources/officialSkills'
import { PageComposerStage, type PageComposerStageProps } from './PageComposerStage'

/**
 * Looks the field up on every call, because switching segments mounts a new one.
 */
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox')
const write = (value: string) => fireEvent.change(field(), { target: { value } })
const send = () => fireEvent.click(screen.getByTestId('chat-send-button'))
const attach = (name: string) =>
  fireEvent.change(screen.getByLabelText('选择文件'), { target: { files: [new File(['a'], name)] } })
const goals = <PageComposerStage pathname="/goals" segment="goals" />
/**
 * The newest handoff, or undefined if nothing was handed over.
 */
const handedOver = () => useChatHandoffStore.getState().waiting.at(-1)
/**
 * Navigation is only recorded, so the page stays mounted after sending unless a test makes `push`
 * unmount it.
 */
const push = vi.spyOn(appRouter, 'push').mockImplementation(() => undefined)

beforeEach(() => {
  localStorage.clear()
  // Clears the recorded calls but keeps the mocked implementation.
  push.mockClear()
  useChatHandoffStore.setState({ waiting: [] })
})

test('an idea is added to the text; text and attachments are handed over together, and the composer is empty afterwards', () => {
  const { rerender } = render(goals)
  write('想看海 \n')
  fireEvent.click(screen.getByRole('button', { name: '灵感' }))
  fireEvent.click(screen.getByRole('button', { name: /AI 定目标/ }))
  expect(field().value).toMatch(/^想看海\n\n我想把一个愿望变成可衡量的目标。/)
  attach('愿望.txt')
  // The file stays attached while the user looks at another segment, but each segment has its own text.
  rerender(<PageComposerStage pathname="/goals" segment="todos" />)
  expect(field().value).toBe('')
  rerender(goals)
  send()
  expect(handedOver()).toMatchObject({ targetSessionId: 'chat', files: [{ name: '愿望.txt' }] })
  expect([field().value, screen.queryByText('愿望.txt'), push.mock.calls]).toEqual(['', null, [['/']]])
})

test('a picture keeps its preview when sending it closes the page', () => {
  URL.createObjectURL = () => 'blob:sea'
  const revoke = vi.fn()
  URL.revokeObjectURL = revoke
  const { unmount } = render(goals)
  const picture = new File(['a'], '海.png', { type: 'image/png' })
  fireEvent.change(screen.getByLabelText('选择文件'), { target: { files: [picture] } })
  // Leaves the page in the middle of sending, as real navigation can. The composer has to give up
  // its attachments before `push` is called, or unmounting would revoke the preview address that
  // the chat still needs.
  push.mockImplementationOnce(unmount)
  send()
  expect(handedOver()?.images).toMatchObject([{ url: 'blob:sea' }])
  expect(revoke).not.toHaveBeenCalled()
})

test.each([
  ['returns to its page if the app is closed before the chat has sent it', false, '帮我排一下'],
  ['does not return once the chat has sent it', true, ''],
])('a text that was handed to the chat %s', async (_, isSent, expected) => {
  const { unmount } = render(goals)
  write('帮我排一下')
  // The page closes before React has rendered the empty field. The sent text must not be stored as a draft again.
  push.mockImplementationOnce(unmount)
  send()
  // Shortly after its start, the app may still be restoring unsent texts. It must not restore this one, which the chat is
  // about to send.
  await restoreUnsentTexts(async () => false)
  // Settling tells the store that the chat has sent the text. Without it, the text counts as
  // unsent and comes back after the restart below.
  if (isSent) settleChatHandoff(handedOver()!)
  // The app starts again, and no other window is sending anything.
  vi.spyOn(ItemLocks.prototype, 'abandoned').mockImplementationOnce(async (kept) => [...kept])
  // Has to come before the second restore, which then finds the texts left over from the previous
  // run.
  setUnsentTextsAside()
  await restoreUnsentTexts(async () => false)
  render(goals)
  expect(field().value).toBe(expected)
})

test('skills are recommended once the library responds, and are sent with the message; the web can be searched at any time', async () => {
  // Only the first request fails. The retry gets the list set on the next line.
  const library = vi.spyOn(UserSkillsApi, 'listOfficial').mockRejectedValueOnce(new Error('断了'))
  library.mockResolvedValue(OFFICIAL_SKILLS)
  vi.spyOn(UserSkillsApi, 'list').mockResolvedValue([])
  render(<PageComposerStage pathname="/goals" segment="tasks" />)
  write('写一份周报')
  const recommend = () => {
    fireEvent.click(screen.getByRole('button', { name: '灵感' }))
    fireEvent.click(screen.getByRole('button', { name: /为我推荐技能/ }))
  }
  recommend()
  const retry = await screen.findByRole('button', { name: '重试' })
  expect(screen.getByRole('button', { name: '上网找正规技能' })).toBeTruthy()
  fireEvent.click(retry)
  fireEvent.click(await screen.findByRole('button', { name: /数据报告/ }))
  fireEvent.click(screen.getByRole('button', { name: '加入本轮技能（1）' }))
  expect(screen.getByLabelText('移除技能 数据报告')).toBeTruthy()
  recommend()
  fireEvent.click(await screen.findByRole('button', { name: '上网找正规技能' }))
  // The written text is kept in front and also repeated at the end as the query. `[^]*` is used
  // because, unlike `.*`, it matches across line breaks.
  expect(field().value).toMatch(/^写一份周报\n\n我的技能库里没有合适的[^]*\n我想做的是：写一份周报$/)
  send()
  // The skill picked earlier is still selected after the web search prompt was added, so it goes
  // along with the message.
  expect(handedOver()?.skillSlugs).toEqual(['data-report'])
})

test.each([
  ['disappears from the field if the page has used it', true, '', 0],
  ['is sent to the chat if the page has no use for it', false, '', 1],
  ['stays in the field if the page has failed', undefined, '跑步 5 公里', 0],
])('a text with `offerText` %s', async (_, isUsed, left, sent) => {
  const offerText = vi.fn(() => Promise.resolve(isUsed))
  render(<PageComposerStage pathname="/custom" offerText={offerText} />)
  write('跑步 5 公里')
  // The async `act` lets the promise from `offerText` resolve and its result be rendered before
  // the checks.
  await act(async () => send())
  expect(offerText).toHaveBeenCalledWith('跑步 5 公里')
  // `sent` is compared twice, since each handoff to the chat also navigates once. For false that
  // gives an empty field, 1 handoff and 1 navigation.
  expect([field().value, useChatHandoffStore.getState().waiting.length, push.mock.calls.length]).toEqual([
    left,
    sent,
    sent,
  ])
})

test('a page with `localText` sends its text itself, unless something is attached', () => {
  const onSend = vi.fn()
  // `setInput` is a mock, so the field isn't emptied by sending and the same text is there for the
  // second send.
  const localText: PageComposerStageProps['localText'] = {
    input: '换个布局',
    setInput: vi.fn(),
    onSend,
    draftKey: 'redesign',
  }
  render(<PageComposerStage pathname="/custom" segment="home" localText={localText} />)
  send()
  expect([onSend.mock.calls.length, handedOver()]).toEqual([1, undefined])
  attach('草图.txt')
  send()
  // The count is still 1: with a file attached, the message bypasses `onSend` and goes to the
  // chat, with the page's text as its prompt.
  expect([onSend.mock.calls.length, handedOver()?.prompt]).toEqual([1, '换个布局'])
})
