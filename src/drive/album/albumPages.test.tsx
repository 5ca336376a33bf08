import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'
import { createTestServer } from '../../../server/testServer'
import { groupAlbumDays } from './albumDays'
import { formatSearchResultDay } from './formatSearchResultDay'
import { ImageSearchPage } from './ImageSearchPage'

const server = createTestServer()

test('photos are grouped by the day on which they were added', () => {
  const times = [
    [2026, 2, 11, 0, 30],
    [2026, 2, 10, 23, 50],
    [2026, 2, 10, 8],
    [2026, 0, 3],
    [2025, 2, 3],
  ] as const
  const photos = times.map(([year, month, day, hour = 0, minute = 0], at) => ({
    id: String(at),
    createdAt: new Date(year, month, day, hour, minute).toISOString(),
  })) as AlbumPhoto[]
  expect(groupAlbumDays(photos, '2026-03-11').map(({ label, startIndex }) => [label, startIndex])).toEqual([
    ['今天', 0],
    ['昨天', 1],
    ['1月3日', 3],
    ['2025年3月3日', 4],
  ])
})

test.each([
  [30, '昨天'],
  [6 * 24, '6天前'],
  [7 * 24, new Date(2026, 2, 4).toLocaleDateString('zh-CN')],
])('a search result from %d hours ago is dated %s', (hours, text) => {
  const now = new Date(2026, 2, 11, 12).getTime()
  expect(formatSearchResultDay(new Date(now - hours * 3_600_000).toISOString(), now)).toBe(text)
})

test('a failed search offers a retry instead of "no results", and keeps the earlier results', async () => {
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  apiClient.setToken((await server.signIn()).token)
  const form = new FormData()
  form.append('file', new File(['海'], '海边.png', { type: 'image/png' }))
  await apiClient.post('/upload/image', form)
  const account = { isAuthenticated: true, isLoading: false } as AuthContextValue
  render(<ImageSearchPage />, { wrapper: ({ children }) => <AuthContext value={account}>{children}</AuthContext> })

  const find = (words: string) => {
    fireEvent.change(screen.getByRole('searchbox'), { target: { value: words } })
    fireEvent.submit(screen.getByRole('searchbox'))
  }
  find('   ')
  server.fail({ path: '/images/search', status: 500, times: 1 })
  find('海边')
  fireEvent.click(await screen.findByRole('button', { name: '重试' }))
  await screen.findByText('100%')
  expect(screen.queryByText('未找到相关照片')).toBeNull()

  server.fail({ path: '/images/search', status: 500, times: 1 })
  find('山')
  await screen.findByRole('alert')
  expect(screen.getByText('100%')).not.toBeNull()
  find('山')
  await waitFor(() => screen.getByText('未找到相关照片'))
})
