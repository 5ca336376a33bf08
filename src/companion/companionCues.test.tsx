/*
 * Checks when cues and speech bubbles get through, are held back or expire, with fake timers
 * driving both the clock and the timeouts. The store and the module's record of recent cues live
 * on between tests, so `arrived` compares rising ids instead of looking for an empty store.
 */
import {
  registerSpeaker,
  clearCompanionSpeech,
  createCompanionFeedback,
  showCompanionSpeech,
  useCompanionCues,
} from './companionCues'

const cues = () => useCompanionCues.getState()
let lastId = 0
/** Whether a cue has arrived since the last call. */
const arrived = () => {
  const id = cues().feedback?.id ?? 0
  const isNew = id > lastId
  lastId = id
  return isNew
}

beforeEach(() => {
  vi.useFakeTimers()
  window.history.replaceState(null, '', '/')
})
afterEach(() => vi.useRealTimers())

test('a cue for a page that the user has left is dropped', () => {
  const cue = createCompanionFeedback('assistant')
  window.history.replaceState(null, '', '/goals')
  cue('notice')
  expect(arrived()).toBe(false)
  window.history.replaceState(null, '', '/')
  // The page counts as hidden for one read only, so the next cue goes through.
  vi.spyOn(document, 'hidden', 'get').mockReturnValueOnce(true)
  cue('notice')
  expect(arrived()).toBe(false)
  cue('notice', '/notes?seg=timeline')
  expect(cues().feedback).toMatchObject({ href: `${window.location.origin}/notes?seg=timeline` })
})

test('one celebration in ten seconds for a page and channel; warnings always come through', () => {
  // Takes in the cue that the test above left in the store, so that it doesn't count as new here.
  arrived()
  window.history.replaceState(null, '', '/goals?seg=todos')
  const send = (channel: 'assistant' | 'notes', action: 'celebrate' | 'save' | 'notice') => {
    createCompanionFeedback(channel)(action)
    return arrived()
  }
  // `celebrate` and `save` share one pause for each channel and page, so the save is refused for
  // the assistant but not for the notes.
  expect([send('assistant', 'celebrate'), send('assistant', 'save'), send('notes', 'save')]).toEqual([
    true,
    false,
    true,
  ])
  expect([send('assistant', 'notice'), send('assistant', 'notice')]).toEqual([true, true])
  vi.advanceTimersByTime(9_999)
  expect(send('assistant', 'celebrate')).toBe(false)
  vi.advanceTimersByTime(1)
  expect(send('assistant', 'celebrate')).toBe(true)
})

test('a newer speech bubble replaces the older one, and expires if no companion clears it', () => {
  expect(showCompanionSpeech('打卡成功')).toBe(false)
  expect(cues().speech).toBeNull()
  const leave = registerSpeaker()
  expect(showCompanionSpeech('打卡成功')).toBe(true)
  const first = cues().speech!
  showCompanionSpeech('  ')
  expect(cues().speech).toBe(first)
  showCompanionSpeech(` ${'长'.repeat(100)} `)
  // This id belongs to the replaced bubble, so the newer one stays.
  clearCompanionSpeech(first.id)
  // 100 characters give 2,200 + 80 × 100 = 10,200 ms, capped at 6,000. The store clears the text
  // 1,500 ms later, at 7,500.
  expect(cues().speech).toMatchObject({ text: '长'.repeat(100), durationMs: 6_000 })
  vi.advanceTimersByTime(7_500)
  expect(cues().speech).toBeNull()
  leave()
})
