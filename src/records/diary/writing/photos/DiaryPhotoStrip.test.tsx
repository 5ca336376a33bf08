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

test('a photo that comes up while another is looked at, and deleted, stays', async () => {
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

test('a finger that rests a moment on a photo opens it', async () => {
  useImageViewerStore.getState().close()
  render(<Strip />)
  const photo = screen.getAllByTitle('拖动排序')[0]!
  // The moment stays one, however long this takes.
  vi.spyOn(performance, 'now').mockReturnValue(1_000)
  fireEvent.touchStart(photo, { touches: [{ clientX: 5, clientY: 5 }] })
  await waitFor(() => expect(photo.getAttribute('aria-pressed')).toBe('true'))
  fireEvent.touchEnd(photo)
  await waitFor(() => expect(useImageViewerStore.getState().isOpen).toBe(true))
})
