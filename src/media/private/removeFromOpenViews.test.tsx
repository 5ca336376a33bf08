import { saveAuthSession } from '@/auth/sessionRecord'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { saveHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'
import { removeFromOpenViews } from './removeFromOpenViews'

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
