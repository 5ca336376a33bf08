import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { ApiError } from '@/core/http/ApiError'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { UploadApi } from '@/services/UploadApi'
import type { DiaryFormPhoto } from '../diaryForm'
import { DiaryPhotoStrip } from './DiaryPhotoStrip'

const photo = (id: string): DiaryFormPhoto => ({ id, url: `/${id}.png` })

function Strip() {
  const [photos, setPhotos] = useState([photo('a'), photo('b')])
  return (
    <>
      <DiaryPhotoStrip photos={photos} onChange={setPhotos} uploading={0} onPick={() => undefined} />
      <output>{photos.map(({ id }) => id).join('')}</output>
      <button onClick={() => setPhotos([...photos, photo('c')])}>到了</button>
    </>
  )
}

test('a photo whose upload finishes while another one is deleted in the viewer is kept', async () => {
  vi.spyOn(UploadApi, 'getFileUrl').mockImplementation(async (id) => {
    if (id === 'a') throw new ApiError('gone', 404)
    return { url: '' }
  })
  render(<Strip />)
  fireEvent.click(screen.getAllByTitle('拖动排序')[0]!)
  await waitFor(() => expect(useImageViewerStore.getState().isOpen).toBe(true))
  fireEvent.click(screen.getByText('到了'))
  useImageViewerStore.getState().onDeleted!()
  expect(await screen.findByText('bc')).toBeTruthy()
})

test('holding a finger on a photo for a moment still opens it', async () => {
  useImageViewerStore.getState().close()
  render(<Strip />)
  const photo = screen.getAllByTitle('拖动排序')[0]!
  // The clock stands still. Otherwise a slow machine could turn the touch into a long press, which doesn't open photos.
  vi.spyOn(performance, 'now').mockReturnValue(1_000)
  fireEvent.touchStart(photo, { touches: [{ clientX: 5, clientY: 5 }] })
  await waitFor(() => expect(photo.getAttribute('aria-pressed')).toBe('true'))
  fireEvent.touchEnd(photo)
  await waitFor(() => expect(useImageViewerStore.getState().isOpen).toBe(true))
})
