import { deadlineFile, deadlineFileName } from './deadlineFile'

const deadline = { id: 'g1', title: '目标截止：跑步,游泳;骑行', description: '第一行\r\n第二行', date: '2024-12-31' }

test('a deadline is one whole day, its texts escaped', () => {
  expect(deadlineFile(deadline, new Date('2024-05-01T08:09:10.123Z')).split('\r\n').slice(6)).toEqual([
    expect.stringMatching(/^UID:goal-g1@/),
    'DTSTAMP:20240501T080910Z',
    'DTSTART;VALUE=DATE:20241231',
    'DTEND;VALUE=DATE:20250101',
    'SUMMARY:目标截止：跑步\\,游泳\\;骑行',
    'DESCRIPTION:第一行\\n第二行',
    'END:VEVENT',
    'END:VCALENDAR',
  ])
  expect(deadlineFile({ ...deadline, description: '' })).not.toContain('DESCRIPTION')
})

test.each([
  ['a/b:c', '目标截止-abc.ics'],
  ['一二三四五六七八九十'.repeat(3), `目标截止-${'一二三四五六七八九十'.repeat(2)}.ics`],
])('the file of "%s" has a name that is valid on every device', (title, name) => {
  expect(deadlineFileName(title)).toBe(name)
})
