import Dexie from 'dexie'
import { clearAllData, db } from './db'

afterEach(() => db.delete({ disableAutoOpen: false }))

test('a database of the first release opens with its rows, the new tables and the new indexes', async () => {
  const old = new Dexie(db.name)
  old.version(1).stores({
    diaries: 'id, userId, date, syncStatus, serverId, createdAt, updatedAt',
    syncQueue: '++id, entityType, entityId, action, timestamp, retryCount, priority',
    fileCache: 'id, type, storageType, cloudId, syncedAt, createdAt',
  })
  const diary = { id: 'local_1_a', userId: 'u1', content: '海边', date: new Date('2024-05-01') }
  const change = { entityType: 'diary', entityId: diary.id, action: 'create', payload: diary }
  await old.table('diaries').add(diary)
  await old.table('syncQueue').add(change)
  await old.table('fileCache').add({ id: 'f1', type: 'image' })
  old.close()

  expect(await db.diaries.toArray()).toEqual([diary])
  expect(await db.diaries.where('[userId+date]').equals(['u1', diary.date]).count()).toBe(1)
  expect(await db.syncQueue.toArray()).toEqual([{ id: 1, ...change }])
  expect(await db.outbox.count()).toBe(0)
  expect(await db.fileCache.where('fileId').equals('x').count()).toBe(0)
  expect(await db.fileCache.get('f1')).toBeDefined()
  expect(db.verno).toBe(10)
})

test('clearing leaves no row in any of the twenty tables', async () => {
  expect(db.tables).toHaveLength(20)
  for (const table of db.tables) await table.put({ [table.schema.primKey.name]: table.schema.primKey.auto ? 1 : 'x' })
  await clearAllData()
  expect(await Promise.all(db.tables.map((table) => table.count()))).toEqual(Array(20).fill(0))
})
