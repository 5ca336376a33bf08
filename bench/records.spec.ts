/*
 * Measures how long the page is blocked while it pulls 20,000 records, first on a fresh profile
 * and again after a reload, and then how fast it reads the latest diaries. `servePage` answers the
 * API requests with generated records, and `PlainPage` traces the tasks. The order matters: the
 * second pull and the reads follow the first pull in the same browser.
 */
import { expect, test } from '@playwright/test'
import { median, report } from './figures'
import { PlainPage, SLOWNESS } from './PlainPage'
import { servePage } from './servePage'

const COUNT = 10_000
/**
 * Gives each index a day of its own, from 2000-01-01 to 2027-05-18 for index 9,999.
 */
const dayOf = (index: number) => new Date(Date.UTC(2000, 0, 1) + index * 86_400_000).toISOString()
/**
 * `kind` must be a single digit to keep the shape of a UUID, and it keeps the ids of different
 * kinds apart. `idOf(2, 7)` ends in `a162-000000000007`.
 */
const idOf = (kind: number, index: number) => `0f8fad5b-d9cb-469f-a16${kind}-${String(index).padStart(12, '0')}`

const diary = (index: number) => ({
  id: idOf(0, index),
  clientId: idOf(1, index),
  content: `第 ${index} 天，去海边走了走，风很大。`.repeat(25),
  tags: ['海边'],
  images: [],
  date: dayOf(index),
  createdAt: dayOf(index),
  updatedAt: dayOf(index),
})
const todo = (index: number) => ({
  id: idOf(2, index),
  clientId: idOf(3, index),
  title: `第 ${index} 件事`,
  completed: index % 2 === 0,
  date: dayOf(index).slice(0, 10),
  createdAt: dayOf(index),
  updatedAt: dayOf(index),
})
const many = <Row>(row: (index: number) => Row) => Array.from({ length: COUNT }, (_, index) => row(index))

test('a start compares 20,000 records without blocking the page, and a page of them is read quickly', async () => {
  test.setTimeout(600_000)
  const answers: Record<string, unknown> = {
    diaries: { data: many(diary), total: COUNT, page: 1, limit: COUNT, hasMore: false },
    todos: many(todo),
  }
  const { url, stop } = await servePage('records', answers)
  await PlainPage.visit(url, '', async (page) => {
    const isReady = () => page.run(() => document.readyState === 'complete' && 'records' in window)
    await expect.poll(isReady).toBe(true)
    // The page's CPU time is multiplied to get that of a phone. Throttling the CPU instead would also multiply the time
    // that other programs take.
    const longestWait = async () => SLOWNESS * (await page.longestTask(pull))
    const pull = () => page.run(() => window.records.pull())
    report('longest wait while 20,000 records arrive', await longestWait(), 100)

    // The old document could still pass `isReady` while the reload begins. Without its `records`,
    // the check passes only once the new document has set them.
    await page.run(() => {
      Reflect.deleteProperty(window, 'records')
      location.reload()
    })
    await expect.poll(isReady).toBe(true)
    // The counter includes the work of the start so far, so this value is subtracted below.
    const before = await page.workedFor()
    const longest = await longestWait()
    report('work of the page at the next start', SLOWNESS * ((await page.workedFor()) - before), 1_500)
    report('longest wait at the next start', longest, 50)

    const read = () => page.run(() => window.records.readLatest())
    // During the first three reads, the database and the page are still busy with the pull. The median of all nine
    // isn't affected.
    const reads = []
    for (let round = 0; round < 9; round += 1) reads.push(await read())
    // Shows that the pull has stored all diaries. Reading from a smaller table would make the
    // times meaningless.
    expect(reads[0]!.total).toBe(COUNT)
    report('the latest twenty of 10,000 diaries', median(reads.map(({ ms }) => ms)), 5)
  })
  stop()
})
