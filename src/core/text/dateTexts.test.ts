import {
  formatClockTimeWithSeconds,
  formatDateKeyLabel,
  formatDateTimeWithSeconds,
  formatDayHeading,
  formatDurationClock,
  formatDurationText,
  formatFullDateLabel,
  formatMonthDayTime,
  formatRelativeDayShort,
  formatSecondsCompact,
  formatTodayOrDateTime,
  messageTimestampToDate,
  toLocalDateKey,
} from './dateTexts'

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 5, 9, 7, 3) }))
afterEach(() => void vi.useRealTimers())

test.each([
  [formatDateTimeWithSeconds, new Date(2026, 2, 5, 9, 7, 3), '2026-03-05 09:07:03'],
  [formatClockTimeWithSeconds, new Date(2026, 2, 5, 9, 7, 3).getTime(), '09:07:03'],
  [formatMonthDayTime, '2026-03-05T09:07:00', '3月5日 09:07'],
  [formatTodayOrDateTime, '2026-03-05T23:59:00', '今天 23:59'],
  [formatTodayOrDateTime, '2024-12-01T08:00:00', '12月1日 08:00'],
  [formatDayHeading, '2026-03-05T00:00:00', '今天 周四'],
  [formatDayHeading, '2026-03-01T00:00:00', '3月1日 周日'],
  [formatDayHeading, '2025-03-05T00:00:00', '2025年3月5日 周三'],
  [formatRelativeDayShort, '2026-03-05T00:00:00', '00:00'],
  [formatRelativeDayShort, '2026-03-04T23:59:00', '昨天'],
  [formatRelativeDayShort, '2026-03-03T23:59:00', '03-03'],
  [formatRelativeDayShort, '2026-03-06T00:00:00', '03-06'],
  [formatDateTimeWithSeconds, 'no date', ''],
  [formatRelativeDayShort, 'no date', ''],
])('%o of %s is "%s"', (format, value, text) => expect(format(value, '2026-03-05')).toBe(text))

test.each([
  ['2026-03-05', '3月5日', '2026年3月5日'],
  ['2025-12-31', '2025年12月31日', '2025年12月31日'],
  ['2026-03-05T09:07', '', ''],
  ['2026-3-5', '', ''],
])('the day %s', (key, short, full) =>
  expect([formatDateKeyLabel(key, '2026-03-05'), formatFullDateLabel(key)]).toEqual([short, full]),
)

test.each([
  [59.4, '59 秒', '0:59', '0:59'],
  [59.6, '1 分 0 秒', '0:59', '0:59'],
  [3600, '1 小时', '60:00', '60:00'],
  [3660, '1 小时 1 分', '61:00', '61:00'],
  [4500, '1 小时 15 分', '75:00', '75:00'],
  [0.2, '0 秒', '0:00', '1″'],
  [-5, '0 秒', '0:00', '—'],
  [Number.NaN, '0 秒', '0:00', '—'],
])('%d seconds', (seconds, text, clock, compact) =>
  expect([formatDurationText(seconds), formatDurationClock(seconds), formatSecondsCompact(seconds)]).toEqual([
    text,
    clock,
    compact,
  ]),
)

test.each([
  [{ createdAt: '2026-01-02T03:04:05', timestamp: '10:00' }, new Date(2026, 0, 2, 3, 4, 5)],
  [{ timestamp: '2026-01-02T03:04:05' }, new Date(2026, 0, 2, 3, 4, 5)],
  [{ timestamp: '21:30' }, new Date(2026, 2, 5, 21, 30)],
  [{ timestamp: '刚刚' }, new Date(2026, 2, 5, 9, 7, 3)],
])('the time of message %o', (message, date) => expect(messageTimestampToDate(message)).toEqual(date))

test('the local day, also just after midnight', () => {
  vi.setSystemTime(new Date(2026, 2, 6, 0, 0, 1))
  expect(toLocalDateKey()).toBe('2026-03-06')
})

test('a date without a time is the same day in America, and yesterday is right when the clocks change', () => {
  vi.stubEnv('TZ', 'America/New_York')
  vi.setSystemTime(new Date(2026, 2, 9, 12))
  expect(new Date().getTimezoneOffset()).toBe(240)
  expect([formatMonthDayTime('2026-03-05'), formatRelativeDayShort('2026-03-08', '2026-03-09')]).toEqual([
    '3月5日 00:00',
    '昨天',
  ])
  vi.unstubAllEnvs()
})
