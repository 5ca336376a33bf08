import { dayAfter } from '../userClock.ts'
import { pickOf } from './dailyPicks.ts'

const MONTH = 31

test('no pick is repeated within a month, and features of the app are not picked on two days in a row', () => {
  const picks = Array.from({ length: 2 * MONTH }, (_, at) => pickOf(dayAfter('2026-12-20', at)))
  const isFeature = picks.map(({ book }) => book.kind === 'app')
  for (let from = 0; from <= MONTH; from++) {
    const month = picks.slice(from, from + MONTH)
    expect(new Set(month.map(({ book }) => book.bookTitle)).size).toBe(MONTH)
    expect(new Set(month.map(({ intro }) => intro)).size).toBe(MONTH)
  }
  expect(isFeature.some((isOne, at) => isOne && isFeature[at + 1])).toBe(false)
})

test('the texts contain no markup, because the card in the chat would show it unformatted', () => {
  for (let at = 0; at < MONTH; at++) {
    const { intro, book } = pickOf(dayAfter('2026-12-20', at))
    expect(intro + book.reason).not.toMatch(/[*_`#<>[\]]|https?:/)
  }
})
