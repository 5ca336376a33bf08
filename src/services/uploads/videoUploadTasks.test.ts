import { clearAllData, db } from '@/localdata/db'
import { videoUploadTasks } from './videoUploadTasks'

let userId = 'ann'
beforeEach(() => vi.stubGlobal('localStorage', { getItem: () => userId }))

test('an interrupted video upload survives a restart until it is completed, but only for its own user', async () => {
  await clearAllData()
  const video = new File(['waves'], '海浪.mp4', { type: 'video/mp4' })
  const { taskId } = await videoUploadTasks.enqueue(video, { source: 'daily_note', date: '2026-03-05' })
  await videoUploadTasks.markUploading(taskId)
  expect(await videoUploadTasks.getPendingTasks()).toMatchObject([{ id: taskId, date: '2026-03-05' }])
  expect(await (await videoUploadTasks.getTaskFile(taskId))?.text()).toBe('waves')
  userId = 'ben'
  expect(await videoUploadTasks.getPendingTasks()).toEqual([])

  await videoUploadTasks.complete(taskId)
  expect(await videoUploadTasks.getTaskFile(taskId)).toBeNull()
  expect([await db.videoUploads.count(), await db.fileCache.count()]).toEqual([0, 0])
})
