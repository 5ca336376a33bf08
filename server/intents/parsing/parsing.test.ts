/*
 * Runs Chinese sentences through the parsers and compares each result with the expected value.
 * Parsers that depend on the present get a fixed clock through small adapters, which also shorten
 * some results to strings; the others take only the sentence and stand in the table directly.
 * Expected dates are worked out from that clock, so moving it means recalculating them. The rows
 * share no changing state, so their order doesn't matter.
 */
import type { UserClock } from '../../userClock.ts'
import { parseDateTime } from './parseDateTime.ts'
import { parseLeadTime, parseMinutes } from './parseDuration.ts'
import { parseEndDate, parsePeriod } from './parsePeriod.ts'
import { parseRecurrence } from './parseRecurrence.ts'

/** The present time in these tests: a Thursday, 10:00. */
const clock: UserClock = { day: () => '2026-03-12', time: () => '10:00', at: () => 0 }

/**
 * Flattens the result to one string and leaves out `rest`, so these rows don't check which words
 * are removed.
 */
const when = (said: string) => {
  const { day, time, endTime, defaultTime } = parseDateTime(said, clock)
  // The ~ keeps a default time apart from an exact one: 明天晚上 gives "2026-03-13 ~20:00". Missing
  // parts are dropped, so a sentence with neither day nor time gives an empty string.
  return [day, time && (endTime ? `${time}-${endTime}` : time), defaultTime && `~${defaultTime}`]
    .filter(Boolean)
    .join(' ')
}
/** Reads a message that moves a plan from `time` to another time, such as 改到十点. */
const moved = (time: string) => (said: string) => parseDateTime(said, clock, { date: '2026-03-20', time })
const end = (said: string) => parseEndDate(said, clock)
/**
 * Looks back: 五月份, read in March 2026, means May 2025, the latest May that has begun.
 */
const back = (said: string) => {
  const span = parsePeriod(said, clock)
  return span && `${span.from} ${span.to}`
}

// Each row holds a sentence, its reader and the expected result. 九点 becomes 21:00 because 09:00 is
// over at 10:00, while 十一点半 is still ahead and stays 11:30. In the 改到十点 rows the old time decides:
// 19 is more than 10 + 6, which gives 22:00, but 9 isn't. Those two rows use `objectContaining`
// because the result also carries `rest`.
test.each([
  ['三点开会', when, '2026-03-12 15:00'],
  ['九点给妈妈打电话', when, '2026-03-12 21:00'],
  ['十一点半去食堂', when, '2026-03-12 11:30'],
  ['今晚八点看球', when, '2026-03-12 20:00'],
  ['明天八点交材料', when, '2026-03-13 08:00'],
  ['明天六点叫我起床', when, '2026-03-13 06:00'],
  ['明天晚上和同学吃饭，七点', when, '2026-03-13 19:00'],
  ['后天下午两点到四点培训', when, '2026-03-14 14:00-16:00'],
  ['下午三点一刻接孩子', when, '2026-03-12 15:15'],
  ['今晚十二点抢票', when, '2026-03-13 00:00'],
  ['半小时后关火', when, '2026-03-12 10:30'],
  ['提前15分钟叫我', when, ''],
  ['挪到周四同一时间', when, '2026-03-19'],
  ['两周后复查', when, '2026-03-26'],
  ['明天晚上提醒我收衣服', when, '2026-03-13 ~20:00'],
  ['周五交周报', when, '2026-03-13'],
  ['周三看牙', when, '2026-03-18'],
  ['下周日爬山', when, '2026-03-22'],
  ['周末大扫除', when, '2026-03-14'],
  ['中山路88号', when, ''],
  ['5号还信用卡', when, '2026-04-05'],
  ['下个月3号上午九点体检', when, '2026-04-03 09:00'],
  ['下个月 3 号上午九点体检', when, '2026-04-03 09:00'],
  ['月底交房租', when, '2026-03-31'],
  ['3月1号续保险', when, '2027-03-01'],
  ['中秋节回家', when, '2026-09-25'],
  ['昨天打车 30', when, '2026-03-11'],
  ['说话快一点', when, ''],
  ['喝了一点奶', when, ''],
  ['改到十点', moved('09:00'), expect.objectContaining({ day: '2026-03-20', time: '10:00' })],
  ['改到十点', moved('19:00'), expect.objectContaining({ day: '2026-03-20', time: '22:00' })],

  ['每天早上七点吃药', parseRecurrence, { frequency: 'daily' }],
  ['工作日八点打卡', parseRecurrence, { frequency: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] }],
  ['每周一三五跑步', parseRecurrence, { frequency: 'weekly', daysOfWeek: [1, 3, 5] }],
  ['每周六到周日值班', parseRecurrence, { frequency: 'weekly', daysOfWeek: [6, 0] }],
  ['每个月5号房贷', parseRecurrence, { frequency: 'monthly', dayOfMonth: 5 }],
  ['每月最后一天对账', parseRecurrence, { frequency: 'monthly', dayOfMonth: 31 }],
  ['每年6月1号换证', parseRecurrence, { frequency: 'monthly', dayOfMonth: 1, months: [6] }],
  ['隔天浇花', parseRecurrence, 'other'],
  ['明天浇花', parseRecurrence, undefined],

  ['三个月读完 12 本书', end, '2026-06-12'],
  ['今年存五万', end, '2026-12-31'],
  ['六月底前考过驾照', end, '2026-06-30'],
  ['国庆前瘦十斤', end, '2026-09-30'],
  ['学会游泳', end, undefined],

  ['上周的照片', back, '2026-03-02 2026-03-08'],
  ['去年夏天在海边', back, '2025-06-01 2025-08-31'],
  ['五月份写的日记', back, '2025-05-01 2025-05-31'],
  ['最近三天', back, '2026-03-10 2026-03-12'],

  ['专注一个半小时', parseMinutes, 90],
  ['25分钟', parseMinutes, 25],
  ['提前半小时提醒我', parseLeadTime, { days: 0, minutes: 30 }],
  ['提前一天提醒我', parseLeadTime, { days: 1, minutes: 0 }],
  ['25号交房租，前一天提醒我', parseLeadTime, { days: 1, minutes: 0 }],
  ['25号交房租，头两天晚上再提醒我', parseLeadTime, { days: 2, minutes: 0 }],
  ['前两天老师提醒我交作业', parseLeadTime, undefined],
])('%s', (said, read: (said: string) => unknown, meant) => expect(read(said)).toEqual(meant))
