import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { createMultipartUrlSigner, putPresigned } from './PresignedUploader'

const answerWith = (body: string, init: ResponseInit) => {
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  vi.stubGlobal('fetch', async () => new Response(body, init))
}

test('an upload returns the ETag, and fails if the response has none', async () => {
  answerWith('', { headers: { ETag: '"a1"' } })
  expect(await putPresigned('http://store/1', new Uint8Array(3))).toBe('a1')
  answerWith('', {})
  await expect(putPresigned('http://store/1', new Uint8Array(3))).rejects.toThrow('OSS 未返回 ETag，上传可能未生效')
  answerWith('x'.repeat(500), { status: 403 })
  await expect(putPresigned('http://store/1', new Uint8Array(3))).rejects.toThrow(
    new Error(`直传 OSS 失败（HTTP 403）: ${'x'.repeat(200)}`),
  )
})

test('signed URLs are requested in batches, and a failed batch is requested again', async () => {
  answerWith('', { headers: { ETag: 'a' } })
  const asked: number[][] = []
  const signer = createMultipartUrlSigner({
    batchSize: 3,
    signUrls: async (partNumbers) => {
      asked.push(partNumbers)
      if (asked.length === 1) throw new Error('down')
      return { urls: partNumbers.filter((part) => part < 8).map((partNumber) => ({ partNumber, url: 'http://store' })) }
    },
  })
  const send = (part: number) => signer.upload(part, new Uint8Array(1))
  expect((await Promise.allSettled([send(1), send(2)])).map(({ status }) => status)).toEqual(['rejected', 'rejected'])
  await Promise.all([1, 2, 3, 4, 5, 6, 7].map(send))
  expect(asked.slice(1)).toEqual([
    [1, 2, 3],
    [4, 5, 6],
    [7, 8, 9],
  ])
  await expect(send(8)).rejects.toThrow('未获取到第 8 个分片的上传地址')
})
