import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { albumImagesApi } from '@/media/album/albumImagesApi'
import { PhotoInfoSheet } from './PhotoInfoSheet'

test('correcting the place does not change the time, even if the screen does not know the time', async () => {
  const update = vi.spyOn(albumImagesApi, 'updateImage').mockResolvedValue({})
  const onClose = vi.fn()
  render(<PhotoInfoSheet open metadata={{ fileId: 'sea' }} onClose={onClose} />)
  fireEvent.change(screen.getByLabelText('拍摄地点'), { target: { value: ' 外滩 ' } })
  fireEvent.click(screen.getByRole('button', { name: '保存' }))
  await waitFor(() => expect(onClose).toHaveBeenCalled())
  expect(update).toHaveBeenCalledExactlyOnceWith('sea', { locationName: '外滩' })
})
