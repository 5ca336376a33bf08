import { chmodSync, mkdirSync, mkdtempSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createDiskFiles } from './FileStore.ts'

const rightsOf = (folder: string) => (statSync(folder).mode & 0o777).toString(8)

test('other users of the computer cannot read uploaded files, even if the folder already existed', async () => {
  const data = mkdtempSync(join(tmpdir(), 'files-'))
  const [fresh, known] = [join(data, 'fresh'), join(data, 'known')]
  mkdirSync(known)
  chmodSync(known, 0o755)
  await createDiskFiles(fresh).write('a', new Uint8Array([1]))
  expect(rightsOf(fresh)).toBe('700')
  createDiskFiles(known)
  await vi.waitFor(() => expect(rightsOf(known)).toBe('700'))
})
