import { DecryptedObjects } from './DecryptedObjects'

const MIB = 1024 * 1024
const plain = (size: number) => Object.defineProperty(new Blob(['x']), 'size', { value: size })

test('above 256 MiB the least recently used files are removed, but no visible files and no thumbnails', async () => {
  const revoked: string[] = []
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => void revoked.push(url))
  const objects = new DecryptedObjects()
  let decrypted = 0
  const open = (id: string, mebibytes: number, kind: 'content' | 'thumbnail' = 'content') =>
    objects.urlOf(id, kind, async () => {
      decrypted += 1
      return plain(mebibytes * MIB)
    })
  const row = await open('a', 1, 'thumbnail')
  const video = await open('video', 100)
  document.body.innerHTML = `<video src="${video}"></video>`
  const [first, again] = await Promise.all([open('first', 100), open('first', 100)])
  expect(again).toBe(first)
  const second = await open('second', 50)
  await open('first', 100)
  const large = await open('large', 400)
  expect(revoked).toEqual([second, first])
  expect(await open('large', 400)).toBe(large)
  expect(decrypted).toBe(5)
  objects.clear()
  expect(revoked).toEqual(expect.arrayContaining([video, large, row]))
  vi.restoreAllMocks()
})
