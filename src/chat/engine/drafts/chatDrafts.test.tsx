import {
  forgetSentText,
  markChatDraftSending,
  onChatDraftRestore,
  readChatDraft,
  requestChatDraftRestore,
  restoreUnsentTexts,
  saveChatDraft,
  setUnsentTextsAside,
} from './chatDrafts'
import { readJsonDraft } from './readJsonDraft'

beforeEach(() => localStorage.clear())
afterEach(() => vi.useRealTimers())

test('a text that was being sent when the app was closed is restored, unless the server has received it', async () => {
  markChatDraftSending('chat:chat', '明天几点体检')
  markChatDraftSending('chat:task', '已经到了')
  saveChatDraft('page:/goals', '还在写')
  setUnsentTextsAside()
  expect([readChatDraft('chat:chat'), readChatDraft('page:/goals')?.text]).toEqual([null, '还在写'])

  const composer = vi.fn((_text: string) => false)
  const close = onChatDraftRestore('chat:chat', composer)
  const hasArrived = async (scope: string) => scope === 'chat:task'
  await restoreUnsentTexts(hasArrived)
  expect(composer).toHaveBeenCalledWith('明天几点体检', true)
  close()

  // The composer has refused the text, so the next start tries to restore it again.
  await restoreUnsentTexts(hasArrived)
  expect(readChatDraft('chat:chat')).toMatchObject({ text: '明天几点体检' })
  expect([readChatDraft('chat:chat')?.sending, readChatDraft('chat:task')]).toEqual([undefined, null])
  expect(Object.keys(localStorage).filter((key) => key.includes('unsent'))).toEqual([])
})

test('a text that fails after its page was closed is put above the newer draft', () => {
  markChatDraftSending('task:1', '第一句')
  saveChatDraft('task:1', '第二句')
  expect(requestChatDraftRestore('task:1', '第一句')).toBe(true)
  expect(readChatDraft('task:1')?.text).toBe('第一句\n\n第二句')
})

test('a stored form is ignored if it is no longer valid JSON, because two drafts were joined after a crash', () => {
  saveChatDraft('form:goal', '{"title":"游泳"}')
  expect(readJsonDraft('form:goal')).toEqual({ title: '游泳' })
  requestChatDraftRestore('form:goal', '{"title":"跑步"}')
  expect(readJsonDraft('form:goal')).toBeUndefined()
})

test('a text that is being sent is not overwritten by the next draft', async () => {
  markChatDraftSending('chat:chat', '第一句')
  saveChatDraft('chat:chat', '第二句')
  markChatDraftSending('chat:chat', '第二句')
  saveChatDraft('chat:chat', '第三句')
  forgetSentText('chat:chat', '第二句')
  setUnsentTextsAside()
  await restoreUnsentTexts(async () => false)
  expect(readChatDraft('chat:chat')?.text).toBe('第一句\n\n第三句')
})

test('unsent texts of several offline starts are all restored', async () => {
  for (const text of ['第一句', '第二句', '第三句']) {
    vi.setSystemTime(Date.now() + 1_000)
    markChatDraftSending('chat:chat', text)
    setUnsentTextsAside()
    await expect(restoreUnsentTexts(() => Promise.reject(new Error('offline')))).rejects.toThrow('offline')
  }
  await restoreUnsentTexts(async () => false)
  expect(readChatDraft('chat:chat')?.text).toBe('第一句\n\n第二句\n\n第三句')
})
