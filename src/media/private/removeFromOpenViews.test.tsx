/*
 * Checks that files which were made private, deleted or renamed disappear from, or change in,
 * whatever shows them: the detail pane, the stored start-up snapshot, the audio player and an open
 * file. The stores are global, so most tests fill them directly, call `removeFromOpenViews` and
 * read them again. The tests of `useOpenFile` render the hook and send it window events instead.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import { saveAuthSession } from '@/auth/sessionRecord'
import { ApiError } from '@/core/http/ApiError'
import { driveApi } from '@/services/driveApi'
import { saveHomeSnapshot } from '@/shell/launch/homeSnapshot'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'
import { removeFromOpenViews } from './removeFromOpenViews'
import { useOpenFile } from './useOpenFile'

test('pane and start-up snapshot no longer show a file that became private, but still show others', () => {
  const { open, push } = useDetailPaneStore.getState()
  open({ kind: 'file', fileId: 'will', filename: '遗嘱.txt' })
  push({ kind: 'entity', entity: 'diary', id: '1', title: '日记' })
  // `a` isn't open and must be ignored. One of the two entries remains, so the pane keeps its
  // stack instead of closing.
  removeFromOpenViews({ fileIds: ['a', 'will'], privacy: true })
  expect(useDetailPaneStore.getState().stack).toMatchObject([{ entity: 'diary' }])

  document.body.innerHTML = '<div id="root">遗嘱.txt</div>'
  saveAuthSession('token', { id: 'ann', username: 'Ann' })
  saveHomeSnapshot()
  // Looks through all of `localStorage`, so the test doesn't depend on the snapshot's key.
  const stored = () => JSON.stringify(Object.entries(localStorage))
  // Proves that the name was really stored; without this, the last check could pass with no
  // snapshot at all.
  expect(stored()).toContain('遗嘱')
  // `b` has nothing to do with the snapshot, yet the snapshot must go: it is dropped on a privacy
  // change without a search for the ids.
  removeFromOpenViews({ fileIds: ['b'], privacy: true })
  expect(stored()).not.toContain('遗嘱')
})

test('the player stops when its recording becomes private, removes others from its playlist, and still plays from the private space', () => {
  const track = (id: string) => ({ id, url: `blob:${id}`, filename: id })
  const [a, b] = [track('a'), track('b')]
  const player = useAudioPlayerStore.getState
  player().loadSource(b, [a, b], 1, false)
  removeFromOpenViews({ fileIds: ['a'], privacy: true })
  // `b` moves from index 1 to 0 when `a` is removed, so `playlistIndex` has to be worked out
  // again.
  expect(player()).toMatchObject({ current: b, playlist: [b], playlistIndex: 0 })
  removeFromOpenViews({ fileIds: ['b'], privacy: true })
  expect(player()).toMatchObject({ current: null, playlist: [] })

  // `resolveUrl` marks a track that already plays from the private space. Making its file private
  // is then no reason to stop it; only deletion would be.
  const own = { ...a, resolveUrl: async () => 'blob:a' }
  player().loadSource(own, [own], 0, false)
  removeFromOpenViews({ fileIds: ['a'], privacy: true })
  expect(player().current).toEqual(own)
})

test('an open file that is renamed on another device gets its new name, and closes when the user returns after deleting it there', async () => {
  const file = { id: 'a', filename: '周报', mimeType: 'text/plain' } as Awaited<ReturnType<typeof driveApi.getFile>>
  const read = vi.spyOn(driveApi, 'getFile').mockResolvedValue(file)
  useDetailPaneStore.getState().open({ kind: 'file', fileId: 'a', filename: '报告.txt' })
  const onGone = vi.fn()
  renderHook(() => useOpenFile('a', { onGone }))
  // The extension is needed for the preview.
  await waitFor(() => expect(useDetailPaneStore.getState().stack).toMatchObject([{ filename: '周报.txt' }]))
  // From now on the server no longer knows the file. The hook notices this when the window gets
  // the focus, which stands for the user's return.
  read.mockRejectedValue(new ApiError('文件不存在', 404))
  act(() => void window.dispatchEvent(new Event('focus')))
  await waitFor(() => expect(useDetailPaneStore.getState().stack).toEqual([]))
  expect(onGone).toHaveBeenCalledOnce()
})

// The third column says whether the file was opened from the private space, the fourth whether it
// must close. Deletion closes it in both cases, becoming private only outside that space.
test.each([
  ['became private', { privacy: true }, false, true],
  ['was deleted', { privacy: false, isDeleted: true }, false, true],
  ['left the private space', { privacy: false }, true, false],
  ['was deleted from the private space', { privacy: false, isDeleted: true }, true, true],
])('a file that %s in another tab closes if it can no longer be shown', (_, change, isPrivate, isClosed) => {
  // The server still returns the file, so a close can only come from the event.
  vi.spyOn(driveApi, 'getFile').mockResolvedValue({ id: 'a' } as Awaited<ReturnType<typeof driveApi.getFile>>)
  const onGone = vi.fn()
  renderHook(() => useOpenFile('a', { isPrivate, onGone }))
  const hear = (fileIds: string[]) =>
    void window.dispatchEvent(new CustomEvent('privacy:vault-changed', { detail: { ...change, fileIds } }))
  // An event about another file must have no effect, whatever the change is.
  hear(['b'])
  expect(onGone).not.toHaveBeenCalled()
  hear(['a'])
  expect(onGone).toHaveBeenCalledTimes(isClosed ? 1 : 0)
})
