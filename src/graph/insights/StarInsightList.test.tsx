import { fireEvent, render, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { signInTo } from '@/core/session/testSession'
import { STAR_INSIGHT_TAG } from '@/services/DiariesApi'
import { createTestServer } from '../../../server/testServer'
import { StarInsightList } from './StarInsightList'

test('a failed load shows no count; after a retry all insights are loaded page by page', async () => {
  // Without this API, the end of the list always counts as visible, so all pages are loaded.
  vi.stubGlobal('IntersectionObserver', undefined)
  const server = createTestServer()
  await signInTo(server)
  const tags = [STAR_INSIGHT_TAG]
  for (let each = 1; each <= 25; each += 1) await apiClient.post('/diaries', { content: `# 第 ${each} 次`, tags })
  server.fail({ path: '/diaries', method: 'GET', status: 500, times: 1 })
  render(<StarInsightList />)
  const retry = await screen.findByRole('button', { name: '重试' })
  expect(screen.queryByText(/篇洞察/)).toBeNull()
  fireEvent.click(retry)
  await screen.findByText('共 25 篇洞察')
  await screen.findByText('没有更多了')
  expect(screen.getAllByRole('heading', { name: /^第 \d+ 次$/ })).toHaveLength(25)
})
