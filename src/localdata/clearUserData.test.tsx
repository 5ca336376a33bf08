import { clearUserData } from './clearUserData'
import { clearAllData, db } from './db'
import { fileStorageService } from './files/fileStorageService'
import { diaryRepository } from './repositories/diaryRepository'
import { goalRepository } from './repositories/goalRepository'

const photo = new Blob(['x'], { type: 'image/webp' })

/** Creates a diary with a photo and a goal as this user. Nothing is sent to the server. */
async function writeAs(userId: string) {
  localStorage.setItem('userId', userId)
  const { id } = await fileStorageService.saveFile(photo, 'image')
  await diaryRepository.create({ content: userId, date: new Date(), images: [{ id, url: '' }] })
  await goalRepository.create({ title: userId, keyResults: [{ text: userId }] })
}

test("signing out deletes the user's rows and keeps another user's unsent diary with its photo", async () => {
  await clearAllData()
  await writeAs('ann')
  // Earlier releases stored files without a user id.
  await db.fileCache.toCollection().modify({ userId: undefined })
  await db.outbox.add({ id: 'o', userId: 'ann' } as never)
  const ofAnn = await Promise.all(db.tables.map((table) => table.toArray()))
  await writeAs('ben')
  await db.mediaUploads.add({ id: 'm', userId: 'ben', fileCacheIds: [] } as never)
  await clearUserData('ben')
  expect(await Promise.all(db.tables.map((table) => table.toArray()))).toEqual(ofAnn)
  await clearUserData('ann')
  expect(await Promise.all(db.tables.map((table) => table.count()))).toEqual(db.tables.map(() => 0))
})
