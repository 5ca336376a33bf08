import { resolveObjectURL } from 'node:buffer'
import { cleanup, render, renderHook, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { attachmentDatabase } from '@/chat/engine/attachments/attachmentDatabase'
import { apiClient } from '@/core/http/apiClient'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { clearAllData, db } from '@/localdata/db'
import { isMediaCacheBanned } from '@/localdata/files/mediaCacheBans'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import type { PlainFile } from '@/media/private/vaultFiles'
import { AuthApi } from '@/services/AuthApi'
import { driveApi, type DriveImage, type DriveItem } from '@/services/driveApi'
import { allMediaOf } from '../../../server/media'
import { drawPicture } from '../../../server/scenes/drawPicture'
import { createTestServer } from '../../../server/testServer'
import { VaultApi } from '../api/VaultApi'
import { VaultMediaService } from '../files/VaultMediaService'
import { setVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { useMigrationOnVisit } from '../migration/useMigrationOnVisit'
import { endMigration, runMigration, useVaultMigration } from '../migration/vaultMigration'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { vaultSpace } from '../space/vaultSpace'
import { encryptFile } from '../transfer/moveFile'
import { VaultTransferCard } from '../transfer/VaultTransferCard'
import { cancelVaultTransfers } from '../transfer/vaultTransferQueue'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { setUpVault } from '../unlock/setUpVault'
import { followPrivate } from './followPrivate'
import { moveIntoVault } from './moveIntoVault'
import { moveOutOfVault } from './moveOutOfVault'

const PLACE = { locationName: '滨江步道', latitude: 31.2, longitude: 121.5, shotAt: '2026-05-01T10:00:00.000Z' }
const store = usePrivacyVaultStore.getState

async function start() {
  // Images never load in this test environment, so no thumbnails are created.
  vi.spyOn(HTMLImageElement.prototype, 'src', 'set').mockImplementation(function (this: HTMLImageElement) {
    queueMicrotask(() => this.onerror?.(new Event('error')))
  })
  const server = createTestServer()
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    const own = typeof request[0] === 'string' && resolveObjectURL(request[0])
    return own ? new Response(await own.arrayBuffer()) : server.fetch(...request)
  })
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  await clearAllData()
  await AuthApi.updatePassword({ currentPassword: '', newPassword: 'Password1' })
  const session = await VaultApi.unlockVault({ accountPassword: 'Password1' })
  const { masterKey } = await setUpVault({ passcode: '123456' })
  const open = async () => {
    await setVaultMasterKey(masterKey)
    store().setToken(session.token)
  }
  const media = allMediaOf(server.world)
  const upload = async (filename: string, more: object = {}) => {
    const bytes = drawPicture(40 + filename.length, 30)
    const fields = { type: 'image', mimeType: 'image/png', size: bytes.length, filename, width: 40, height: 30 }
    const { id } = media.insert(user.id, { ...fields, ...PLACE, album: '江边', cameraModel: 'X1', ...more })
    await server.world.files.write(id, bytes)
    return id
  }
  const publicFiles = async () => (await driveApi.listImages()).images
  return { server, user, media, upload, open, publicFiles, files: server.world.files }
}

const plainFile = ({ id, url, filename, mimeType }: DriveImage): PlainFile => ({ id, url, filename, mimeType })
const idle = () => waitFor(() => expect(useVaultTransferState.getState().running).toBe(false))

afterEach(async () => {
  cancelVaultTransfers()
  await idle()
  cleanup()
  clearAtSessionEnd('vault')
  vi.restoreAllMocks()
  localStorage.clear()
})

test('a photo moved in and out again is unchanged, and in between the server cannot read its details', async () => {
  const { server, user, media, upload, open, publicFiles, files } = await start()
  const id = await upload('外婆的信.png')
  const message = await apiClient.post<{ id: string }>('/messages/file', { fileFileId: id, content: '外婆的信.png' })
  const before = media.find(user.id, id)!
  const bytes = await files.read(id)
  const [shown] = await publicFiles()
  await open()
  // `plainFile` has only the photo's id, URL, name and type. Its other details, such as the place, must be kept too.
  expect(await moveIntoVault([plainFile(shown!)])).toEqual([id])
  await idle()

  const { sealed, ...rest } = media.find(user.id, id)!
  expect(sealed).toBeTruthy()
  expect(JSON.stringify([rest, server.records('messages', user.id)])).not.toMatch(/外婆|滨江|江边|X1|121\.5/)
  expect(await files.read(id)).toBeUndefined()
  expect((await fetch(shown!.url)).status).toBe(403)
  expect(await apiClient.get(`/messages/${message.id}`)).toMatchObject({ privacyLocked: true, content: '' })
  expect(server.records('vaultUploads', user.id)).toEqual([])

  await VaultMediaService.listFiles({ page: 1, pageSize: 10 })
  expect(new Uint8Array(await (await VaultMediaService.fetchBlob(id)).arrayBuffer())).toEqual(bytes)
  expect(await moveOutOfVault([id])).toEqual([id])
  await idle()
  expect(await files.read(id)).toEqual(bytes)
  const { updatedAt: _, ...same } = before
  expect(media.find(user.id, id)).toMatchObject(same)
  expect(await apiClient.get(`/messages/${message.id}`)).toMatchObject({ content: '外婆的信.png', fileFile: { id } })
  const [again] = await publicFiles()
  await waitFor(() => expect(isMediaCacheBanned(again!.url)).toBe(false))
})

test('no progress toast is shown where the transfer card is visible', async () => {
  const { upload, open, publicFiles } = await start()
  await upload('a.png')
  await open()
  render(<VaultTransferCard />)
  const notice = vi.spyOn(toast, 'loading')
  await moveIntoVault((await publicFiles()).map(plainFile))
  await idle()
  expect(notice).not.toHaveBeenCalled()
})

test('when the user stops a transfer into the private space, its files stay unencrypted', async () => {
  const { upload, open, publicFiles } = await start()
  await upload('a.png')
  await open()
  await moveIntoVault((await publicFiles()).map(plainFile))
  renderHook(() => useMigrationOnVisit(true))
  cancelVaultTransfers()
  await waitFor(() => expect(useVaultMigration.getState().needsEncryption).toBe(true))
  expect(useVaultMigration.getState().running).toBe(false)
})

test('a file that another device has moved out leaves the list when moving or deleting it fails', async () => {
  const { media, upload, open, user } = await start()
  await open()
  const remove = (item: DriveItem) => vaultSpace.deleteFile(item).finally(() => vaultSpace.forgetFiles([]))
  for (const act of [remove, (item: DriveItem) => vaultSpace.moveFiles([item], null, null)]) {
    const [id] = [await upload('a.png', { privacy: true }), await upload('b.png', { privacy: true })]
    const { result, unmount } = renderHook(() => useLocalFirstPagedList(vaultSpace.listOf('image', null)))
    await waitFor(() => expect(result.current.items).toHaveLength(2))
    await VaultApi.toggleVaultFile(id!, false)
    await expect(act(result.current.items.find((item) => item.id === id)!)).rejects.toThrow('已经不在隐私空间')
    await waitFor(() => expect(result.current.items).toMatchObject([{ filename: 'b.png' }]))
    unmount()
    media.all(user.id).forEach((file) => media.remove(file))
  }
})

test.each(['encrypt', 'release'])(
  'a lost response of %s does no harm if the server has processed the request',
  async (kind) => {
    const { server, user, media, upload, open, publicFiles } = await start()
    const id = await upload('a.png')
    const [shown] = await publicFiles()
    await open()
    const lose = () => {
      for (const step of ['complete', 'verify'])
        server.fail({ path: `/privacy/vault/files/${id}/${kind}/${step}`, drop: true, applied: true, times: 1 })
    }
    if (kind === 'encrypt') lose()
    await moveIntoVault([plainFile(shown!)])
    await idle()
    expect(media.find(user.id, id)?.sealed).toBeTruthy()
    const { files } = await VaultMediaService.listFiles({ page: 1, pageSize: 10 })
    expect(files[0]!.filename).toBe('a.png')
    expect((await VaultMediaService.fetchBlob(id)).size).toBe(files[0]!.size)
    if (kind === 'encrypt') return
    lose()
    await moveOutOfVault([id])
    await idle()
    expect((await publicFiles()).map(({ filename }) => filename)).toEqual(['a.png'])
  },
)

test.each(['photo', 'video'] as const)(
  'a live photo whose %s is not encrypted yet is moved out completely',
  async (part) => {
    const { server, user, media, upload, open, publicFiles } = await start()
    const video = await upload('a.mov', { type: 'video', mimeType: 'video/quicktime' })
    const photo = await upload('a.png', { livePhotoVideoId: video })
    const [shown] = await publicFiles()
    await open()
    const left = { photo, video }[part]
    const end = server.fail({ path: `/privacy/vault/files/${left}/encrypt/initiate`, status: 409 })
    await moveIntoVault([plainFile(shown!)])
    await idle()
    end()
    const [file] = (await VaultMediaService.listFiles({ page: 1, pageSize: 10 })).files
    const watch = { signal: new AbortController().signal, onProgress: () => {} }
    if (part === 'photo') await encryptFile(file!.livePhotoVideo!, watch, true)
    await VaultMediaService.listFiles({ page: 1, pageSize: 10 })
    const isSealed = (id: string) => !!media.find(user.id, id)!.sealed
    expect([isSealed(photo), isSealed(video)]).toEqual([part !== 'photo', part !== 'video'])
    await moveOutOfVault([photo])
    await idle()
    expect([photo, video].map((id) => media.find(user.id, id)!.privacy)).toEqual([undefined, undefined])
  },
)

test('if two of five files fail, they stay in the drive and may be cached again', async () => {
  const { server, upload, publicFiles } = await start()
  for (const name of ['1.png', '2.png', '3.png', '4.png', '5.png']) await upload(name)
  const shown = await publicFiles()
  const success = vi.spyOn(toast, 'success')
  await db.chatSnapshots.put({
    key: 'k',
    userId: localStorage.getItem('userId')!,
    messages: shown.map(({ id, url, filename }) => ({
      id: `m ${id}`,
      type: 'image',
      imageFileId: id,
      imageFile: { id, filename },
      imageUrl: url,
      content: filename,
    })) as never,
    cursor: null,
    hasMore: false,
    updatedAt: new Date(),
  })
  for (const { id } of shown.slice(0, 2)) server.fail({ path: `/privacy/vault/files/${id}/toggle`, status: 409 })
  const moved = await moveIntoVault(shown.map(plainFile))
  expect(moved).toEqual(shown.slice(2).map(({ id }) => id))
  expect(success).toHaveBeenCalledWith('已处理 3 项，2 项失败')
  expect((await publicFiles()).map(({ id }) => id)).toEqual(shown.slice(0, 2).map(({ id }) => id))
  expect(shown.map(({ url }) => isMediaCacheBanned(url))).toEqual([false, false, true, true, true])
  const kept = JSON.stringify([await db.chatSnapshots.toArray(), await db.queryCache.toArray()])
  for (const { filename, url } of shown.slice(2)) {
    expect(kept).not.toContain(filename)
    expect(kept).not.toContain(new URL(url).pathname)
  }
})

test('a private file disappears from notes, group previews, search results and drafts on the device', async () => {
  const { user, upload } = await start()
  const id = await upload('外婆的信.png')
  const more = { userId: user.id, schema: 1, savedAt: Date.now(), lastAccessAt: Date.now(), size: 0 }
  const keep = (key: string, payload: unknown) => db.queryCache.put({ ...more, key, namespace: '', payload })
  const message = {
    id: 'm',
    type: 'file',
    content: '外婆的信.png',
    fileFileId: id,
    fileFile: { id, filename: '外婆的信.png' },
  }
  await db.noteMessages.put({ id: 'm', userId: user.id, content: '外婆的信.png', render: message } as never)
  await keep('group:detail', { id: 'g', name: '一家人', lastMessagePreview: '外婆的信.png' })
  await keep('search:results', [{ id: 'm', title: '外婆的信.png' }])
  await keep('drive:list', { files: [{ id: 'other', filename: '外婆的信.png', size: 1 }] })
  const references = [{ fileId: id, filename: '外婆的信.png' }, { fileId: 'other' }]
  await attachmentDatabase.waiting.put({ key: 'k', userId: user.id, references } as never)

  // The image viewer doesn't know the file's name. The app must find the name on the device and remove it.
  await moveIntoVault([{ id, filename: '', mimeType: 'image/png' }])
  const kept = await Promise.all(
    [db.noteMessages, db.queryCache, attachmentDatabase.waiting].map((table) => table.toArray()),
  )
  const [, answers, waiting] = kept
  expect(JSON.stringify(kept).match(/外婆的信/g)).toHaveLength(1)
  expect(answers).toMatchObject([
    { key: 'drive:list', payload: { files: [{ id: 'other', filename: '外婆的信.png' }] } },
    { key: 'group:detail', payload: { name: '一家人', lastMessagePreview: '' } },
  ])
  expect(waiting).toMatchObject([{ references: [{ fileId: 'other' }] }])
})

test('if the response is lost, the photo counts as private: it is not cached again, and the app is notified', async () => {
  const { server, user, media, upload, publicFiles } = await start()
  const id = await upload('a.png')
  const [shown] = await publicFiles()
  const heard = vi.fn()
  window.addEventListener('privacy:vault-changed', heard)
  const end = [`/privacy/vault/files/${id}/toggle`, `/upload/${id}/url`].map((path) =>
    server.fail({ path, drop: true, applied: true }),
  )
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await moveIntoVault([plainFile(shown!)])
  end.forEach((stop) => stop())
  window.removeEventListener('privacy:vault-changed', heard)
  expect([media.find(user.id, id)?.privacy, isMediaCacheBanned(shown!.url)]).toEqual([true, true])
  expect(heard).toHaveBeenCalledTimes(1)
})

test('when a list shows that another device has made a photo private, its copies are removed here', async () => {
  const { upload, publicFiles } = await start()
  const id = await upload('外婆.png')
  const [shown] = await publicFiles()
  await db.fileCache.put({ id: 'media_1', fileId: id, type: 'image' } as never)
  await waitFor(async () => expect(JSON.stringify(await db.queryCache.toArray())).toContain('外婆'))
  await VaultApi.toggleVaultFile(id, true)
  // Removing a copy may fail, for example if the disk is full. The next list with the photo causes another attempt.
  vi.spyOn(db.fileCache, 'delete').mockRejectedValueOnce(new Error('QuotaExceededError'))
  await followPrivate([id])
  expect(JSON.stringify(await db.fileCache.toArray())).toContain('media_1')
  await followPrivate([id])
  expect(JSON.stringify([await db.queryCache.toArray(), await db.fileCache.toArray()])).not.toMatch(/外婆|media_1/)
  expect(isMediaCacheBanned(shown!.url)).toBe(false)
})

test('an interrupted encryption continues at the next visit, and a damaged copy never replaces a file', async () => {
  const { user, media, upload, open, publicFiles, files } = await start()
  const id = await upload('a.png')
  const [shown] = await publicFiles()
  await moveIntoVault([plainFile(shown!)])
  await open()
  const success = vi.spyOn(toast, 'success')
  const warning = vi.spyOn(toast, 'warning')

  const write = files.write.bind(files)
  files.write = async (name, bytes) => {
    await write(name, bytes)
    const stored = (await files.read(name))!
    if (!name.includes('.') && stored.length >= 100)
      await write(
        name,
        stored.map((byte) => byte ^ 1),
      )
  }
  await runMigration()
  expect(warning).toHaveBeenCalledWith('已加密 0 项，1 项失败，可稍后重试')
  expect(media.find(user.id, id)?.sealed).toBeUndefined()
  expect(await files.read(id)).toBeTruthy()

  files.write = write
  await runMigration()
  expect(success).toHaveBeenCalledWith('隐私内容已全部加密')
  expect(media.find(user.id, id)?.sealed).toBeTruthy()
})

test('a file that was encrypted after it was listed can be opened and moved out without reloading the list', async () => {
  const { upload, open, files } = await start()
  const id = await upload('a.png', { privacy: true })
  const bytes = await files.read(id)
  await open()
  const { files: listed } = await VaultMediaService.listFiles({ page: 1, pageSize: 10 })
  await encryptFile(listed[0]!, { signal: new AbortController().signal, onProgress: () => undefined })
  expect(new Uint8Array(await (await VaultMediaService.fetchBlob(id)).arrayBuffer())).toEqual(bytes)
  expect(await moveOutOfVault([id])).toEqual([id])
  await idle()
  expect(await files.read(id)).toEqual(bytes)
})

test('locking the space during the encryption of old files stops it and reports the remaining ones', async () => {
  const { upload, open } = await start()
  for (const name of ['1.png', '2.png', '3.png']) await upload(name, { privacy: true })
  await open()
  const [warning, error] = [vi.spyOn(toast, 'warning'), vi.spyOn(toast, 'error')]
  const stop = useVaultMigration.subscribe(({ completed }) => completed === 1 && store().vaultToken && store().clear())
  await runMigration()
  stop()
  expect(warning).toHaveBeenCalledWith('已加密 1 项，2 项失败，可稍后重试')
  expect(error).not.toHaveBeenCalled()
})

test('if all files are deleted during their encryption, no failure is reported', async () => {
  const { upload, open } = await start()
  for (const name of ['1.png', '2.png', '3.png']) await upload(name, { privacy: true })
  await open()
  const warning = vi.spyOn(toast, 'warning')
  let hasEnded = false
  const stop = useVaultMigration.subscribe(({ completed }) => {
    if (completed !== 1 || hasEnded) return
    hasEnded = true
    endMigration()
    store().clear()
  })
  await runMigration()
  stop()
  expect([hasEnded, useVaultMigration.getState().running, warning.mock.calls]).toEqual([true, false, []])
})

test('locking the space stops running transfers and decryptions', async () => {
  const { server, user, media, upload, open, publicFiles } = await start()
  const [one, two] = [await upload('1.png'), await upload('2.png')]
  const shown = await publicFiles()
  await open()
  const info = vi.spyOn(toast, 'info')
  const end = server.fail({ path: `/privacy/vault/files/${two}/encrypt/complete`, delay: 1000 })
  await moveIntoVault(shown.filter(({ id }) => id === one).map(plainFile))
  await idle()
  await VaultMediaService.listFiles({ page: 1, pageSize: 10 })
  await moveIntoVault(shown.filter(({ id }) => id === two).map(plainFile))
  await waitFor(() => expect(useVaultTransferState.getState().currentStage).toBe('加密上传'))
  const decrypting = VaultMediaService.addressOf(one)
  store().clear()
  await expect(decrypting).rejects.toThrow('隐私空间未解锁或密钥已清除，请重新解锁')
  await idle()
  expect(info).toHaveBeenCalledWith('已停止加密，未完成的内容会保留原状', expect.anything())
  end()
  await waitFor(() => expect(server.records('vaultUploads', user.id)).toEqual([]))
  expect(media.find(user.id, two)?.sealed).toBeUndefined()
})
