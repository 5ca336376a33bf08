import { act, renderHook, waitFor } from '@testing-library/react'
import { saveAuthSession } from '@/auth/sessionRecord'
import { ApiError } from '@/core/http/ApiError'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { driveApi } from '@/services/driveApi'
import { saveHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'
import { removeFromOpenViews } from './removeFromOpenViews'
import { useOpenFile } from './useOpenFile'

test('pane, viewer and start-up snapshot no longer show a file that became private, but still show others', () => {
  const { open, push } = useDetailPaneStore.getState()
  open({ kind: 'file', fileId: 'will', filename: '遗嘱.txt' })
  push({ kind: 'entity', entity: 'diary', id: '1', title: '日记' })
  useImageViewerStore.getState().open({ url: '/a', index: 1, metadataList: [{ fileId: 'a' }, { fileId: 'b' }] })
  const close = (fileIds: string[]) => removeFromOpenViews({ fileIds, privacy: true }, true)

  close(['a', 'will'])
  expect(useDetailPaneStore.getState().stack).toMatchObject([{ entity: 'diary' }])
  expect(useImageViewerStore.getState().isOpen).toBe(true)

  document.body.innerHTML = '<div id="root">遗嘱.txt</div>'
  saveAuthSession('token', { id: 'ann', username: 'Ann' })
  saveHomeSnapshot()
  const stored = () => JSON.stringify(Object.entries(localStorage))
  expect(stored()).toContain('遗嘱')
  close(['b'])
  expect(useImageViewerStore.getState().isOpen).toBe(false)
  expect(stored()).not.toContain('遗嘱')
})

test('the player stops when its recording becomes private, removes others from its playlist, and still plays from the private space', () => {
  const track = (id: string) => ({ id, url: `blob:${id}`, filename: id })
  const [a, b] = [track('a'), track('b')]
  const player = useAudioPlayerStore.getState
  player().loadSource(b, [a, b], 1, false)
  removeFromOpenViews({ fileIds: ['a'], privacy: true }, false)
  expect(player()).toMatchObject({ current: b, playlist: [b], playlistIndex: 0 })
  removeFromOpenViews({ fileIds: ['b'], privacy: true }, false)
  expect(player()).toMatchObject({ current: null, playlist: [] })

  const own = { ...a, resolveUrl: async () => 'blob:a' }
  player().loadSource(own, [own], 0, false)
  removeFromOpenViews({ fileIds: ['a'], privacy: true }, false)
  expect(player().current).toEqual(own)
})

test('an open file that is renamed on another device gets its new name, and closes when the user returns after deleting it there', async () => {
  const file = { id: 'a', filename: '周报', mimeType: 'text/plain' } as Awaited<ReturnType<typeof driveApi.getFile>>
  const read = vi.spyOn(driveApi, 'getFile').mockResolvedValue(file)
  useDetailPaneStore.getState().open({ kind: 'file', fileId: 'a', filename: '报告.txt' })
  renderHook(() => useOpenFile('a'))
  // The extension is needed for the preview.
  await waitFor(() => expect(useDetailPaneStore.getState().stack).toMatchObject([{ filename: '周报.txt' }]))
  read.mockRejectedValue(new ApiError('文件不存在', 404))
  act(() => void window.dispatchEvent(new Event('focus')))
  await waitFor(() => expect(useDetailPaneStore.getState().stack).toEqual([]))
})
