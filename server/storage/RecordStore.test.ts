import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { RecordStore } from './RecordStore.ts'

let folder: string
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'records-'))))
afterEach(() => rmSync(folder, { recursive: true }))

const notesIn = (store: RecordStore) => store.table<{ text: string; tag?: string }>('notes')

/** The records that a server finds when it is started on the same folder later. */
function readAnew() {
  const store = new RecordStore(folder)
  const found = notesIn(store).all('u1')
  store.close()
  return found
}

test('records survive a restart in the order of their creation', () => {
  const store = new RecordStore(folder)
  const notes = notesIn(store)
  const first = notes.insert('u1', { text: 'a', tag: 'sea' })
  const second = notes.insert('u1', { text: 'c' })
  notes.remove(notes.insert('u1', { text: 'gone' }))
  const changed = notes.update(first, { text: 'b\0', tag: undefined })
  expect(notes.all('u1')).toEqual([changed, second])
  store.close()
  expect(readAnew()).toStrictEqual([changed, second])
})

test('a second server cannot open the folder, and the first goes on writing', () => {
  const store = new RecordStore(folder)
  expect(() => new RecordStore(folder)).toThrow(expect.objectContaining({ code: 'SQLITE_BUSY' }))
  const note = notesIn(store).insert('u1', { text: 'a' })
  store.close()
  expect(readAnew()).toEqual([note])
})

test("a record cannot be created with the id of another user's record", () => {
  const notes = notesIn(new RecordStore())
  const own = notes.insert('u1', { text: 'a' })
  expect(() => notes.insert('u2', { id: own.id, text: 'b' })).toThrow()
  expect(notes.find('u1', own.id)).toEqual(own)
})

test('an update does not bring back a record that was removed meanwhile', () => {
  const notes = notesIn(new RecordStore())
  const note = notes.insert('u1', { text: 'a' })
  notes.remove(note)
  notes.update(note, { text: 'b' })
  expect(notes.all('u1')).toEqual([])
})

test('old versions of changed and removed records are erased from the disk', () => {
  const store = new RecordStore(folder)
  const notes = notesIn(store)
  const onDisk = () => readdirSync(folder).some((name) => readFileSync(join(folder, name)).includes('secret'))
  const [one, two] = ['secret 1', `secret 2 ${'x'.repeat(20_000)}`].map((text) => notes.insert('u1', { text }))
  expect(onDisk()).toBe(true)
  notes.update(one!, { text: '' })
  notes.remove(two!)
  store.eraseTraces()
  expect(onDisk()).toBe(false)
  store.close()
})
