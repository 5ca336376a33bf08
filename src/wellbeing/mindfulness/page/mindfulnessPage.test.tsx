/*
 * Runs the whole page against a test server with fake time and mocked audio. The tests press
 * buttons and advance the clock, then compare the clips that were started and the sessions that
 * the server stored. `open` must come first, since it sets the address, waits for the catalog and
 * then stops the clock from running by itself.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { mockMediaPlayback } from '@/media/testPlayback'
import { createTestServer } from '../../../../server/testServer'
import { clipName } from '../../../../server/wellbeing/guides'
import { MindfulnessPage } from './MindfulnessPage'

const server = createTestServer()
let userId: string
let started: string[]

beforeEach(async () => {
  // The chosen voice is kept in storage and would otherwise carry over into the next test.
  localStorage.clear()
  // The clock still moves with real time here, so that waiting for sign-in and loading does not
  // hang.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  started = mockMediaPlayback()
  userId = (await signInTo(server)).id
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
/**
 * The async variant lets promises settle between timers, and `act` applies the resulting state
 * updates.
 */
const pass = (seconds: number) => act(() => vi.advanceTimersByTimeAsync(seconds * 1000))
const open = async (search: string) => {
  // The page reads its query string while rendering, so the address has to be set first.
  history.replaceState(null, '', `/mindfulness${search}`)
  const page = render(<MindfulnessPage />)
  await screen.findByRole('button', { name: '开始' })
  // From here on only the test advances the time, however slow the machine is.
  vi.useFakeTimers({ shouldAdvanceTime: false })
  return page
}
/** The played clips, without the silent loop that keeps the app awake. */
const heard = () => started.filter((url) => !url.startsWith('blob:')).map((url) => url.split('/').slice(-2).join('/'))
/**
 * Has the same "guide/file" form as the entries of `heard`. The default guide is the one expected
 * when no voice has been chosen.
 */
const clip = (line: string, guide = 'wanchao') => `${guide}/${clipName(line)}.mp3`
const recorded = () =>
  server
    .records<{ exerciseId: string; durationSeconds: number }>('relaxationSessions', userId)
    .map(({ exerciseId, durationSeconds }) => [exerciseId, durationSeconds])

test('each breathing phase is spoken once, and a run is recorded when the user chooses another exercise or leaves', async () => {
  const { unmount } = await open('?type=breathing&duration=60')
  press('开始')
  await pass(12)
  expect(heard()).toEqual(['吸气', '呼气', '吸气'].map((line) => clip(line)))
  press('关闭语音')
  // With the voice off the exercise goes on silently, so the run now stands at 12 + 10 = 22
  // seconds.
  await pass(10)
  expect(heard().length).toBe(3)
  press('开启语音')
  press('暂停')
  // These ten seconds pass while paused and must not be counted, hence 22 and not 32 below.
  await pass(10)
  fireEvent.pointerDown(screen.getByRole('button', { name: /选择练习/ }))
  press(/选择练习/)
  fireEvent.click(screen.getByRole('menuitemradio', { name: /睡前身体扫描/ }))
  await pass(1)
  // The duration in the address was for the first exercise, so this one starts with its own default.
  expect(screen.getByRole('button', { name: '10 分钟' }).getAttribute('aria-pressed')).toBe('true')
  await vi.waitFor(() => expect(recorded()).toEqual([['breathing', 22]]))
  press('开始')
  await pass(5)
  // Leaving is signalled twice, by `pagehide` and by the unmount, yet the list below expects the
  // run of 5 seconds only once.
  act(() => void window.dispatchEvent(new Event('pagehide')))
  unmount()
  const both = [
    ['breathing', 22],
    ['body_scan', 5],
  ]
  await vi.waitFor(() => expect(recorded()).toEqual(both))
  // The contexts of the `play` calls are the audio elements themselves. None of them may still be
  // playing after the page is gone.
  const players = vi.spyOn(HTMLMediaElement.prototype, 'play').mock.contexts as HTMLAudioElement[]
  expect(players.filter(({ paused }) => !paused)).toEqual([])
})

test('choosing another voice repeats the current line, and the choice is remembered', async () => {
  const { unmount } = await open('?type=body_scan&duration=450')
  expect(screen.getByRole('button', { name: '5 分钟' }).getAttribute('aria-pressed')).toBe('true')
  press('开始')
  await pass(2)
  press('选择引导音色')
  fireEvent.click(screen.getByRole('radio', { name: '山岚' }))
  await pass(1)
  const line = '找一个舒服的姿势躺下，让眼睛慢慢闭上。'
  // The same line appears twice, first from the default guide and then from the chosen one.
  expect(heard()).toEqual([clip(line), clip(line, 'shanlan')])
  unmount()
  // `open` stopped the clock, so it has to run again before the page can be awaited a second time.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  await open('?type=body_scan')
  expect(screen.getByRole('button', { name: '选择引导音色' }).textContent).toBe('山岚')
})
