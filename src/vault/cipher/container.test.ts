/*
 * Tests the container format by encrypting and decrypting real data with a fixed key. One test
 * compares the output with stored bytes, so a change that would make existing files unreadable
 * fails here. The others check how parts are split and that damaged containers are refused.
 */
import { bytesToBase64 } from '@/core/text/base64'
import { importVaultAesKey } from '../keys/masterKeyEnvelope'
import { decryptContainer, digestFile, encryptBytesToContainer, encryptFileToContainer } from './container'
import { createCrc64 } from './createSums'

const MIB = 1_048_576
const count = (length: number) => Uint8Array.from({ length }, (_, at) => at)
const key = () => importVaultAesKey(count(32))

async function seal(plain: BlobPart) {
  const parts: Uint8Array<ArrayBuffer>[] = []
  const result = await encryptFileToContainer(new Blob([plain]), await key(), {
    onPart: async (_, bytes) => void parts.push(bytes),
  })
  return { ...result, parts, container: new Uint8Array(await new Blob(parts).arrayBuffer()) }
}
const open = async (container: Uint8Array<ArrayBuffer>) => decryptContainer(new Blob([container]), await key())

test('the format still matches the files that are already stored on the server', async () => {
  // Fixes the base nonce to the bytes 0 to 7. With a random one, the expected base64 would differ
  // on each run.
  const random = vi.spyOn(crypto, 'getRandomValues').mockReturnValue(count(8))
  const { cipher, cipherCrc64 } = await encryptBytesToContainer(new Blob(['岚汐']), await key())
  expect(bytesToBase64(cipher)).toBe('VkxNVjEBABAAAAABAgMEBQYHAAAAAcy2zILDky162kI66t5KXNt1yaPUafA=')
  expect(cipherCrc64).toBe('4557066366320235006')
  const sum = await createCrc64()
  sum.update(new TextEncoder().encode('123456789'))
  expect(sum.digest()).toBe('11051210869376104954')
  random.mockRestore()
})

// The header takes 22 bytes, and each chunk grows by a 16-byte tag. For 5 MiB, the first part
// holds the header and four chunks: 22 + 4 × 1,048,592 = 4,194,390. The fifth chunk becomes the
// second part.
test.each([
  [0, [22]],
  [MIB, [22 + MIB + 16]],
  [MIB + 1, [22 + MIB + 16 + 17]],
  [5 * MIB, [4_194_390, 1_048_592]],
])('%i bytes are split into parts of %j, and decrypted to the same content', async (size, parts) => {
  const plain = new Uint8Array(size).fill(7)
  const sealed = await seal(plain)
  expect(sealed.parts.map(({ length }) => length)).toEqual(parts)
  const opened = await open(sealed.container)
  expect(await digestFile(opened)).toMatchObject({ sha256: sealed.plainSha256 })
  expect(opened.size).toBe(size)
})

test('a container with changed, moved, missing or added bytes is refused', async () => {
  // The value changes every 4096 bytes and wraps after 1 MiB, so both chunks have the same
  // plaintext. Swapping them is therefore refused because of their position, not their content.
  const { container } = await seal(new Uint8Array(2 * MIB).map((_, at) => at >> 12))
  const chunk = MIB + 16
  const changed = (change: (copy: Uint8Array<ArrayBuffer>) => Uint8Array<ArrayBuffer> | void) => {
    const copy = container.slice()
    return change(copy) ?? copy
  }
  const [first, second] = [container.slice(22, 22 + chunk), container.slice(22 + chunk)]
  // Byte 1000 lies in the first encrypted chunk, and byte 9 is the lowest byte of the chunk size
  // in the header.
  const refused = [
    changed((copy) => void (copy[1000]! ^= 1)),
    changed((copy) => void (copy[9]! ^= 1)),
    changed((copy) => {
      copy.set(second, 22)
      copy.set(first, 22 + chunk)
    }),
  ]
  for (const each of refused) await expect(open(each)).rejects.toThrow()
  // The header still counts two chunks, but no bytes are left for the second.
  await expect(open(changed((copy) => copy.slice(0, -chunk)))).rejects.toThrow('密文容器被截断')
  await expect(open(new Uint8Array([...container, 0]))).rejects.toThrow('密文容器长度不一致')
  await expect(open(container.slice(0, 21))).rejects.toThrow('密文容器过短')
})
