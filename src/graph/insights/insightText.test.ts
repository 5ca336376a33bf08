import { expect, test } from 'vitest'
import { insightSummary, insightTimeLabel, insightTitle } from './insightText'

test.each([
  ['# **最近**的[你](/a)\n\n走了 `三次` 江边。![图](x.png)', '最近的你', '走了 三次 江边。'],
  ['## 这一周\n\n*早睡*的日子\n更轻。\n\n后面', '早睡的日子 更轻。', '早睡的日子 更轻。'],
  ['## 只有\n### 小标题', '星图洞察', ''],
  ['', '星图洞察', ''],
])('%j', (content, title, summary) => {
  expect(insightTitle(content)).toBe(title)
  expect(insightSummary(content)).toBe(summary)
})

test('a long first paragraph is cut', () => expect(insightSummary('长'.repeat(200))).toBe(`${'长'.repeat(140)}…`))

test.each([
  ['2026-03-09T07:05:00', '今天 07:05'],
  ['2026-03-08T23:50:00', '昨天 23:50'],
  ['2026-02-23T07:00:00', '2月23日 07:00'],
  ['2025-12-31T07:00:00', '2025年12月31日 07:00'],
  ['soon', ''],
])('%s', (date, label) => expect(insightTimeLabel(date, '2026-03-09')).toBe(label))
