import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { apiClient } from '@/core/http/apiClient'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { peekQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { registerVaultFiles, type VaultFiles } from '@/media/private/vaultFiles'
import { createTestServer } from '../../../server/testServer'
import { ImageViewerHost } from './ImageViewerHost'
import { openImageViewer, type OpenImageOptions } from './openImageViewer'
import { updatePictureMetadata } from './viewerSlides'

const server = createTestServer()
const store = () => useImageViewerStore.getState()
let userId = ''

// Importing the viewer takes longer than `findBy` waits, so it is loaded first.
beforeAll(() => import('./ImageViewer'))
beforeEach(async () => {
  act(() => store().close())
  userId = (await signInTo(server)).id
  await clearAllData()
})

async function upload(filename: string): Promise<string> {
  const form = new FormData()
  form.append('file', new File(['海'], filename, { type: 'image/png' }))
  return (await apiClient.post<{ id: string }>('/upload/image', form)).id
}

async function show(urls: string[], options: OpenImageOptions = {}) {
  render(<ImageViewerHost />)
  act(() => openImageViewer(urls[0]!, urls, options))
  await screen.findByRole('button', { name: '关闭图片查看器' })
}
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

test('deleting a photo also deletes its messages, on this device too, and removes it from the map', async () => {
  const fileId = await upload('海.png')
  const message = await apiClient.post<{ id: string }>('/messages/image', { imageFileIds: [fileId], source: 'chat' })
  const row = { id: 'local-1', serverId: message.id, userId, timestamp: new Date() }
  await db.noteMessages.add(row as never)
  const gone = vi.fn()
  window.addEventListener('messages-deleted', gone)

  await writeQueryCache(['map', 'points'], [{ id: fileId }, { id: 'other' }])

  const onDeleted = vi.fn()
  await show(['/a.png'], { metadataList: [{ fileId }], onDeleted })
  await press('删除图片')
  await press('删除')
  await waitFor(() => expect(store().isOpen).toBe(false))
  expect(onDeleted).toHaveBeenCalledOnce()
  expect(server.records('media', userId)).toEqual([])
  await waitFor(async () => expect(await db.noteMessages.count()).toBe(0))
  expect(gone).toHaveBeenCalledOnce()
  await waitFor(() => expect(peekQueryCache(['map', 'points'])?.payload).toEqual([{ id: 'other' }]))
  window.removeEventListener('messages-deleted', gone)
})

test('the delete dialog of a photo closes when another photo is shown', async () => {
  const metadataList = [{ fileId: await upload('一.png') }, { fileId: await upload('二.png') }]
  await show(['/a.png', '/b.png'], { metadataList })
  await press('删除图片')
  await screen.findByText('删除这张照片？')
  act(() => store().setState({ index: 1 }))
  expect(screen.queryByText('删除这张照片？')).toBeNull()
  expect(server.records('media', userId)).toHaveLength(2)
})

test('after a photo was made private, the viewer closes only if it still shows that photo', async () => {
  let answer: (ids: string[]) => void = () => undefined
  const moveIn = () => new Promise<string[]>((resolve) => (answer = resolve))
  registerVaultFiles({ moveIn } as Partial<VaultFiles> as VaultFiles)
  await show(['/a.png', '/b.png'], { metadataList: [{ fileId: 'a' }, { fileId: 'b' }] })
  await press('加入隐私空间')
  act(() => store().setState({ index: 1 }))
  await act(async () => answer(['a']))
  expect(store().isOpen).toBe(true)
  await press('加入隐私空间')
  await act(async () => answer(['b']))
  expect(store().isOpen).toBe(false)
})

test('a picture without a file id can be viewed, but not deleted', async () => {
  const info = vi.spyOn(toast, 'info')
  await show(['/a.png'])
  await press('删除图片')
  await press('删除')
  expect(info).toHaveBeenCalledWith('该图片暂不支持删除')
  expect(store().isOpen).toBe(true)
})

test('the back action closes the sheet first, then the pictures', async () => {
  await show(['/a.png'], { metadataList: [{ filename: '海.png' }] })
  await press('查看详情')
  await screen.findByText('图片详情')
  act(() => void runBackInterceptors())
  await waitFor(() => expect(screen.queryByText('图片详情')).toBeNull())
  expect(store().isOpen).toBe(true)
  act(() => void runBackInterceptors())
  expect(store().isOpen).toBe(false)
})

test('a late description is added to its own picture and does not undo a correction', async () => {
  const [first, second] = [await upload('一.png'), await upload('二.png')]
  server.fail({ path: '/upload/ai-location', delay: 50 })
  const place = { latitude: 31.2, longitude: 121.4 }
  await show(['/a.png', '/b.png'], {
    metadataList: [
      { fileId: first, ...place },
      { fileId: second, aiDescription: '山' },
    ],
  })
  // The user clears the place and moves on to the next picture before the server has answered.
  act(() => updatePictureMetadata(first, () => ({ locationName: '' })))
  act(() => store().setState({ index: 1 }))
  await waitFor(() => expect(store().state?.metadataList?.[0]?.aiDescription).toContain('江边'))
  await act(() => new Promise((resolve) => setTimeout(resolve, 80)))
  expect(store().state?.metadataList).toMatchObject([{ locationName: '' }, { aiDescription: '山' }])
  server.dispose()
})

test('a correction is shown at once and sent, and is still there when the photo is opened again', async () => {
  const fileId = await upload('海.png')
  const shotAt = '2026-03-05T08:07:21.000Z'
  const metadataList = [{ fileId, shotAt, locationName: '山' }]
  await show(['/a.png'], { metadataList })
  await press('编辑信息')
  const field = await screen.findByLabelText('拍摄地点')
  // The arrow key moves the cursor in the field and doesn't change the picture.
  fireEvent.keyDown(field, { key: 'ArrowRight' })
  fireEvent.change(field, { target: { value: '海边' } })
  await press('保存')
  await screen.findByText('海边')
  expect(server.records('media', userId)).toMatchObject([{ locationName: '海边' }])

  const reopen = (known: object) => {
    act(() => store().close())
    act(() => openImageViewer('/a.png', ['/a.png'], { metadataList: [{ ...metadataList[0], ...known }] }))
  }
  // The chat below the viewer opens the photo again: first with metadata from before the correction, then with newer
  // metadata from the server.
  reopen({})
  await screen.findByText('海边')
  reopen({ locationName: '海滩' })
  await screen.findByText('海滩')
})
