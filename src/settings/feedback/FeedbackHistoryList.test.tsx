import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { feedbackApi } from './feedbackApi'
import { FeedbackHistoryList } from './FeedbackHistoryList'

test('a screenshot that was deleted in the picture viewer disappears from the history', async () => {
  const record = { id: '1', type: 'bug', status: 'pending', content: '日记打不开了', createdAt: '2026-03-06T08:00:00Z' }
  const images = [{ id: 'a', url: '/a.png' }]
  const read = vi.spyOn(feedbackApi, 'getHistory').mockResolvedValue([{ ...record, images }])
  render(<FeedbackHistoryList />)
  fireEvent.click(await screen.findByRole('button', { name: '查看截图 1' }))
  read.mockResolvedValue([{ ...record, images: [] }])
  useImageViewerStore.getState().onDeleted!()
  await waitFor(() => expect(screen.queryByRole('button', { name: '查看截图 1' })).toBeNull())
})
