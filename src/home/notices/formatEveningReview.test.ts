/*
 * Checks which one-line reviews are split into lists and which stay as they are.
 */
import { expect, test } from 'vitest'
import { formatEveningReview } from './formatEveningReview'

const blocks = (done: string, open: string, next?: string) =>
  [`**一、做成的事**\n- ${done}`, `**二、待核实**\n- ${open}`, next && `**三、明天只做一件事**\n- ${next}`]
    .filter(Boolean)
    .join('\n\n')

// In the third case the repeated heading is dropped together with its text, B. In the fourth, "今天"
// directly before the heading hides it, and a single block isn't enough to split.
test.each([
  ['一、做成的事：写完报告。二、待核实：预算。三、明天只做一件事：打电话。', blocks('写完报告', '预算', '打电话')],
  ['做成的事：跑步 待核实：体重 明天只做一件事：早睡', blocks('跑步', '体重', '早睡')],
  ['做成的事：A。做成的事：B。待核实：C', blocks('A', 'C')],
  ['今天做成的事：跑步。待核实：无', '今天做成的事：跑步。待核实：无'],
  ['做成的事：跑步\n待核实：体重', '做成的事：跑步\n待核实：体重'],
])('%s', (text, expected) => {
  expect(formatEveningReview(text)).toBe(expected)
})
