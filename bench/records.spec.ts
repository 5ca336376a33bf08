import { expect, test } from '@playwright/test'
import { median, report } from './figures'
import type { RecordsWindow } from './records/main'
import { servePage } from './servePage'

const COUNT = 10_000
const dayOf = (index: number) => new Date(Date.UTC(2000, 0, 1) + index * 86_400_000).toISOString()

const diary = (index: number) => ({
  id: `diary-${index}`,
  content: `第 ${index} 天，去海边走了走，风很大。`.repeat(5),
  tags: ['海边'],
  images: [],
  date: dayOf(index),
  createdAt: dayOf(index),
  updatedAt: dayOf(index),
})
const todo = (index: number) => ({
  id: `todo-${index}`,
  title: `第 ${index} 件事`,
  completed: index % 2 === 0,
  date: dayOf(index).slice(0, 10),
  createdAt: dayOf(index),
  updatedAt: dayOf(index),
})
const many = <Row>(row: (index: number) => Row) => Array.from({ length: COUNT }, (_, index) => row(index))

test('20,000 records arrive without a standstill, and a page of them is read at once', async ({ page }) => {
  test.slow()
  const answers: Record<string, unknown> = {
    diaries: { data: many(diary), total: COUNT, page: 1, limit: COUNT, hasMore: false },
    todos: many(todo),
  }
  const { url, stop } = await servePage('records', answers)
  await page.goto(url)
  const longest = await page.evaluate(() => (window as unknown as RecordsWindow).records.pull())
  const read = () => page.evaluate(() => (window as unknown as RecordsWindow).records.readLatest())
  const reads = [await read(), await read(), await read(), await read(), await read()]
  stop()
  expect(reads[0]!.total).toBe(COUNT)
  report('longest task while 20,000 records arrive', longest, 50)
  report('the latest twenty of 10,000 diaries', median(reads.map(({ ms }) => ms)), 5)
})
