/*
 * Tests reading aloud from the buttons down to the audio element, with only the browser's `Audio`
 * and `fetch` replaced. The fake `fetch` records each requested text in `spoken`, which shows what
 * was loaded and when. The fake speaker never advances by itself: a test sets its time and
 * dispatches the events that a browser would send. The store and the player outlive a single test,
 * so the reading is stopped after each one.
 */
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { readChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { closeMicrophone, openMicrophone } from '@/media/speechFocus'
import { ReadAloudButton } from '../screen/actions/ReadAloudButton'
import { useChatHandoffStore } from '../screen/promptSheet/chatHandoff'
import { ReadAloudTextSheet } from '../screen/readAloud/ReadAloudTextSheet'
import { readAloud } from './readAloud'
import { ReadAloudBar } from './ReadAloudBar'
import { useReadAloudStore } from './useReadAloudStore'

/** A fake audio element: a chunk lasts ten seconds and ends when the test dispatches `ended`. */
class Speaker extends EventTarget {
  /**
   * The player reuses one element for all chunks, so the latest instance is the one that plays.
   */
  static current: Speaker
  src = ''
  preload = ''
  paused = true
  duration = 10
  currentTime = 0
  constructor() {
    super()
    Speaker.current = this
  }
  load() {}
  /**
   * Ignores the attribute's name, because the player asks only about `src`.
   */
  hasAttribute = () => this.src !== ''
  removeAttribute() {
    this.src = ''
  }
  pause() {
    this.paused = true
  }
  play() {
    this.paused = false
    return Promise.resolve()
  }
  /**
   * The asynchronous `act` lets the promises and renders that follow from the event settle before
   * the test goes on.
   */
  tell(event: string) {
    return act(async () => this.dispatchEvent(new Event(event)))
  }
}

/** Texts for which speech was requested. */
let spoken: string[]
let unspeakable = ''
beforeEach(() => {
  spoken = []
  unspeakable = ''
  vi.stubGlobal('Audio', Speaker)
  vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
    const { text } = JSON.parse(init.body as string) as { text: string }
    spoken.push(text)
    return text === unspeakable ? Response.json({}, { status: 500 }) : Response.json({ audioBase64: btoa('a') })
  })
})
afterEach(() => act(() => readAloud.stop()))

const state = useReadAloudStore.getState
const isPlaying = (chunk: number) =>
  waitFor(() => expect([state().status, state().chunkIndex]).toEqual(['playing', chunk]))
/** Returns sentences that each fill a chunk. Every test needs other letters, because audio is cached. */
const sentences = (letters: string) => Array.from(letters, (letter) => `${letter.repeat(100)}。`)

test('a reply is read to its end, and the next chunk is loaded while the current one plays', async () => {
  const text = sentences('甲乙丙')
  readAloud.toggle('a', text.join(''))
  await isPlaying(0)
  // The first chunk and the one loaded ahead have been requested. The third is requested only
  // after the second has begun.
  expect(spoken).toEqual(text.slice(0, 2))
  await Speaker.current.tell('ended')
  await isPlaying(1)
  expect(spoken).toEqual(text)
  await Speaker.current.tell('ended')
  await isPlaying(2)
  await Speaker.current.tell('ended')
  expect([state().status, Speaker.current.src]).toEqual(['idle', ''])
})

test('a recording pauses the reading, even between two chunks, and another message replaces it', async () => {
  readAloud.toggle('a', sentences('丁戊').join(''))
  await isPlaying(0)
  openMicrophone(Speaker)
  // The chunk runs out while the microphone is open. The reading must stay paused at chunk 0 and
  // not start the next one into the recording.
  await Speaker.current.tell('ended')
  expect([state().status, state().chunkIndex, Speaker.current.paused]).toEqual(['paused', 0, true])
  closeMicrophone(Speaker)
  // Toggling the paused message resumes it. Chunk 0 has already ended, so playback goes on with
  // chunk 1.
  readAloud.toggle('a', '')
  await isPlaying(1)
  readAloud.toggle('b', '另一条')
  await waitFor(() => expect([state().status, state().messageId]).toEqual(['playing', 'b']))
  readAloud.toggle('b', '另一条')
  expect(state().status).toBe('idle')
})

test('a paused reading ends if the text was edited', async () => {
  const [before, after] = sentences('春秋') as [string, string]
  const { rerender } = render(<ReadAloudButton messageId="a" content={before} />)
  fireEvent.click(screen.getByRole('button'))
  await isPlaying(0)
  readAloud.pause()
  rerender(<ReadAloudButton messageId="a" content={after} />)
  // After the edit the button offers to read again instead of to resume, and the click requests
  // the new text from its beginning.
  fireEvent.click(screen.getByRole('button', { name: '朗读' }))
  await isPlaying(0)
  expect(spoken).toEqual([before, after])
})

test('if the next chunk cannot be loaded, the error is shown only when the current one has ended', async () => {
  const complain = vi.spyOn(toast, 'error')
  const [first, second] = sentences('己庚')
  unspeakable = second!
  readAloud.toggle('a', first! + second!)
  await isPlaying(0)
  // Waits until the second chunk has been requested, so that the check below covers the time when
  // its loading may already have failed.
  await waitFor(() => expect(spoken).toHaveLength(2))
  expect(complain).not.toHaveBeenCalled()
  await Speaker.current.tell('ended')
  await waitFor(() => expect(complain).toHaveBeenCalledOnce())
  expect(state().status).toBe('idle')
})

/**
 * Renders the bar together with the sheet, because the sheet is opened through the summary button
 * of the bar.
 */
const open = async (text: string) => {
  render(
    <>
      <ReadAloudBar floating />
      <ReadAloudTextSheet />
    </>,
  )
  act(() => readAloud.toggle('a', text))
  await isPlaying(0)
  fireEvent.click(screen.getByLabelText('查看完整朗读内容'))
}
const current = () => document.querySelector('[aria-current]')?.textContent

test('a tap on a paragraph starts reading exactly there, even after very short paragraphs', async () => {
  await open('早上好\n\n**中午**好\n\n密码：hunter2024\n\n晚安')
  expect(current()).toBe('早上好')
  // Throws if the masked text is missing, so this line is itself the check that the password isn't
  // shown.
  screen.getByText('密码：*****')
  fireEvent.click(screen.getByText('中午好'))
  await waitFor(() => expect(current()).toBe('中午好'))
  // The requested text has to begin with the tapped paragraph. Starting at the chunk that contains
  // it would repeat the greeting before it.
  await waitFor(() => expect(spoken[spoken.length - 1]).toMatch(/^中午好/))
})

test('the highlight follows the voice through short paragraphs that share one chunk', async () => {
  await open('起床了\n\n去海边走了很久很久\n\n睡了')
  const marks: unknown[] = []
  // These are 10%, 50% and 95% of the ten seconds. Half of the text lies in the long middle
  // paragraph, the last 5% in the final short one.
  for (const second of [1, 5, 9.5]) {
    Speaker.current.currentTime = second
    await Speaker.current.tell('timeupdate')
    marks.push(current())
  }
  expect(marks).toEqual(['起床了', '去海边走了很久很久', '睡了'])
  // A single request proves that the three paragraphs share one chunk, so the highlight can't have
  // moved by a change of chunk.
  expect(spoken).toHaveLength(1)
})

test('text beyond the limit is shown, but not read', async () => {
  // Makes 40 sentences of 101 characters, 4040 in all without the line breaks, which is well
  // beyond the limit of 3000.
  await open(sentences('一二三四五六七八九十'.repeat(4)).join('\n'))
  // The result is in document order, so the neighbours of the note are the last paragraph that can
  // be read and the first that can't.
  const shown = [...screen.getByRole('dialog').querySelectorAll('p, [data-sheet-scroll] button')]
  const note = shown.findIndex(({ textContent }) => textContent?.startsWith('以下内容超出朗读上限（3000字）'))
  expect((shown[note - 1] as HTMLButtonElement).disabled).toBe(false)
  expect((shown[note + 1] as HTMLButtonElement).disabled).toBe(true)
})

test('a preset prompt is added to the text in the field and sent to the home chat', async () => {
  window.history.pushState(null, '', '/notes')
  await open('把茉莉搬进屋')
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '你好 ' } })
  fireEvent.click(screen.getByLabelText('灵感'))
  fireEvent.click(screen.getByText('提炼三个要点'))
  // The space typed after the greeting is gone, and a blank line separates the greeting from the
  // preset.
  const prompt = '你好\n\n请把下面这段内容提炼成三个要点，每条一句话：\n\n把茉莉搬进屋'
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe(prompt)
  fireEvent.click(screen.getByTestId('chat-send-button'))
  expect(useChatHandoffStore.getState().waiting.at(-1)).toMatchObject({ prompt, targetSessionId: 'chat' })
  // The text is stored, in case the app is closed before the chat has sent it.
  expect(readChatDraft('held/read-aloud')?.text).toBe(prompt)
  // Sending also leaves `/notes` for the home page and closes the sheet.
  expect([window.location.pathname, screen.queryByRole('dialog')]).toEqual(['/', null])
})
