import { test } from '@playwright/test'
import { median, report } from './figures'
import { PlainPage } from './PlainPage'
import { createPerson, daysAgo } from './years'

const ROUNDS = 3

/** The longest task while the star page opens with `count` stars. */
async function openStars(server: string, count: number): Promise<number> {
  const person = await createPerson(server)
  const diaries = Array.from({ length: count }, (_, at) => ({
    content: '走回家的路上下了一点雨',
    date: daysAgo(at % 1800),
    tags: [`兴趣${at}`, `爱好${at % 40}`],
    imageIds: [],
    relatedGoalIds: [],
  }))
  await person.keep('diaries', diaries)
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1)
    await PlainPage.visit(`${server}/goals`, person.begin, async (page) => {
      // Waits until the app has finished its start, which must not be measured.
      await page.run(() => new Promise((resolve) => setTimeout(resolve, 10_000)))
      await page.slowDown()
      const open = () =>
        page.run(async () => {
          history.pushState(null, '', '/profile/graph?seg=domain')
          while (!document.querySelector('.sky-glyph')) await new Promise(requestAnimationFrame)
          await new Promise((resolve) => setTimeout(resolve, 5_000))
        })
      times.push(await page.longestTask(open))
    })
  return median(times)
}

test('the star page of many years opens at most three times as slowly as that of a month', async ({ baseURL }) => {
  test.setTimeout(600_000)
  const few = await openStars(baseURL!, 300)
  report('3,200 stars: the longest wait of a tap', await openStars(baseURL!, 3_200), 3 * few)
})
