import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { ImageViewerPane } from './ImageViewerPane'

test('the pane pages through its pictures and opens the current one in full screen', () => {
  const urls = ['/1.png', '/2.png', '/3.png']
  const entry = { kind: 'image' as const, key: 'a', urls, index: 1 }
  const { rerender } = render(<ImageViewerPane entry={entry} />)
  const next = screen.getByRole<HTMLButtonElement>('button', { name: '下一张' })
  fireEvent.click(next)
  expect([screen.getByText('3 / 3') !== null, next.disabled]).toEqual([true, true])
  fireEvent.click(screen.getByRole('button', { name: '全屏' }))
  expect(useImageViewerStore.getState().state).toMatchObject({ url: '/3.png', index: 2, urls })

  // Another set of pictures starts at its own index, even if it has fewer pictures.
  rerender(<ImageViewerPane entry={{ ...entry, key: 'b', urls: ['/4.png'], index: 0 }} />)
  expect(screen.queryByRole('button', { name: '下一张' })).toBeNull()
  expect(screen.queryByText(/ \/ /)).toBeNull()
})
