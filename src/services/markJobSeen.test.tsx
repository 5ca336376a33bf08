import { ApiError } from '@/core/http/ApiError'
import { markJobSeen } from './markJobSeen'
import { RemoteJobsApi } from './RemoteJobsApi'

test('a 404 for a deleted task doesn’t stop later requests; a server that can’t store them is not asked again', async () => {
  const missing = new ApiError('没有', 404)
  const mark = vi.spyOn(RemoteJobsApi, 'markSeen').mockRejectedValue(missing)
  const read = vi.spyOn(RemoteJobsApi, 'getThread').mockRejectedValueOnce(missing)
  await markJobSeen('gone')
  read.mockResolvedValue({} as never)
  await markJobSeen('there')
  await markJobSeen('there')
  expect(mark.mock.calls).toEqual([['gone'], ['there']])
})
