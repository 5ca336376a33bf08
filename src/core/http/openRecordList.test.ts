import { openRecordList } from './openRecordList'

const records = Array.from({ length: 3_000 }, (_, at) => ({ id: `记录 ${at}`, updatedAt: '2024-05-01T00:00:00Z' }))

test('a list is parsed on the page if the file of the worker is missing', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ data: records, total: records.length }))
  const terminate = vi.fn()
  vi.stubGlobal(
    'Worker',
    class {
      onerror: (event: { message: string }) => void = () => undefined
      postMessage = () => setTimeout(() => this.onerror({ message: '404' }))
      terminate = terminate
    },
  )
  const list = await openRecordList('/diaries')
  expect(terminate).toHaveBeenCalled()
  expect(list.heads.ids).toHaveLength(3_000)
  expect(list.heads.times[0]).toBe(Date.parse('2024-05-01'))
  expect(await list.read([2, 0])).toEqual([records[2], records[0]])
})

test('a response that is not JSON is an error', async () => {
  vi.stubGlobal('fetch', async () => new Response('<html>'))
  await expect(openRecordList('/todos')).rejects.toMatchObject({ code: 'INVALID_RESPONSE', message: '响应解析失败' })
})
