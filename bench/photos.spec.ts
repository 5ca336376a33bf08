/*
 * Fills an account with photos and diaries, then measures how the album and the diary list scroll.
 * The photos come first, because the diaries refer to their ids. Each list opens in a browser of
 * its own, after a plain page of boxes for comparison.
 */
import { test } from '@playwright/test'
import { PlainPage } from './PlainPage'
import { BOXES, reportScrolling } from './scrolling'
import { createPerson, daysAgo } from './years'

const PHOTOS = 300

test('album and diaries with the photos of several years scroll smoothly', async ({ baseURL }) => {
  test.setTimeout(600_000)
  const person = await createPerson(baseURL!)
  const photos = await person.takePhotos(PHOTOS)
  await person.keep(
    'media',
    photos.map((id, at) => ({ id, createdAt: daysAgo(PHOTOS - Math.floor(at / 4)) })),
  )
  // Every second diary has a photo. From diary 300 on, the remainder starts again at the first
  // photo, so photos repeat.
  await person.keep(
    'diaries',
    Array.from({ length: 1_000 }, (_, at) => ({
      content: `第 ${at} 天，去海边走了走，风很大，浪也很大。`.repeat(1 + (at % 5)),
      tags: at % 3 ? [] : ['海边'],
      imageIds: at % 2 ? [] : [photos[at % PHOTOS]],
      relatedGoalIds: [],
      date: daysAgo(1_000 - at),
      createdAt: daysAgo(1_000 - at),
    })),
  )
  await PlainPage.visit(BOXES, '', (page) => reportScrolling(page, 'coloured boxes', 'p'))
  await PlainPage.visit(`${baseURL}/album`, person.begin, (page) => reportScrolling(page, 'album', 'section img'))
  await PlainPage.visit(`${baseURL}/diaries`, person.begin, (page) =>
    reportScrolling(page, 'diaries', '[data-item-id]'),
  )
})
