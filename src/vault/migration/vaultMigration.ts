/**
 * Encrypts the files of the private space that aren't encrypted yet: old ones, and those whose encryption was
 * interrupted.
 */
import { toast } from 'sonner'
import { create } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { endsWithSession } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { VaultApi } from '../api/VaultApi'
import type { VaultFile } from '../api/VaultFile'
import { VaultMediaService } from '../files/VaultMediaService'
import { requireVaultMasterCryptoKey } from '../keys/VaultMasterKeyHolder'
import { encryptFile } from '../transfer/moveFile'
import { getActiveVaultTransferIds } from '../transfer/vaultTransferQueue'

interface VaultMigration {
  /** The server reports files that aren't encrypted. */
  needsEncryption: boolean
  running: boolean
  total: number
  completed: number
  failed: number
  currentName?: string
}

export const useVaultMigration = create<VaultMigration>()(() => ({
  needsEncryption: false,
  running: false,
  total: 0,
  completed: 0,
  failed: 0,
}))
endsWithSession(useVaultMigration)

const { getState, setState } = useVaultMigration

const TYPES = ['image', 'audio', 'video', 'file'] as const
const PAGE_SIZE = 100

let pause = new AbortController()

/** Returns how many files are left, or undefined if the server can't be reached. */
export async function refreshMigrationStatus(): Promise<number | undefined> {
  try {
    const { legacyFiles, pendingFiles, needsEncryption } = await VaultApi.getMigrationStatus()
    setState({ needsEncryption })
    return legacyFiles + pendingFiles
  } catch (failure) {
    appLogger.warn('[VaultMigration] 读取迁移状态失败', { error: failureText(failure) })
    return undefined
  }
}

async function collect(): Promise<VaultFile[]> {
  const active = getActiveVaultTransferIds()
  const found = new Map<string, VaultFile>()
  const take = (file: VaultFile) => {
    if (!file.encVersion && !active.has(file.id) && !found.has(file.id)) found.set(file.id, file)
  }
  for (const type of TYPES)
    for (let page = 1, last = 1; page <= last; page += 1) {
      const { files, totalPages } = await VaultMediaService.listFiles({ page, pageSize: PAGE_SIZE, type })
      last = totalPages
      for (const file of files) {
        take(file)
        if (file.livePhotoVideo) take(file.livePhotoVideo)
      }
    }
  for (const file of await VaultApi.listPendingFiles()) take(file)
  return [...found.values()]
}

/** Stops after the current file. The others wait for the next run. */
export const pauseMigration = (): void => pause.abort()

const NOTHING_LEFT = 'nothing left'

/** Called when all files were deleted. The ones that weren't encrypted yet must not be reported as failures. */
export const endMigration = (): void => pause.abort(NOTHING_LEFT)

export async function runMigration(): Promise<void> {
  if (getState().running) return
  pause = new AbortController()
  const { signal } = pause
  const lock = new AbortController()
  window.addEventListener('vault:locked', () => lock.abort(), { signal: lock.signal })
  setState({ running: true, total: 0, completed: 0, failed: 0, currentName: undefined })
  try {
    requireVaultMasterCryptoKey()
    const known = await refreshMigrationStatus()
    if (known === undefined) return
    const files = await collect()
    setState({ total: Math.max(known, files.length) })
    const companions = new Set(files.map(({ livePhotoVideo }) => livePhotoVideo?.id))
    for (const file of files) {
      if (signal.aborted) break
      if (getActiveVaultTransferIds().has(file.id)) continue
      await encryptOne(file, companions.has(file.id), lock.signal)
    }
    if (signal.reason === NOTHING_LEFT) return
    // Loads the list of files again, because their old URLs no longer work and the list has their new keys. This isn't
    // possible if the space was locked meanwhile.
    if (getState().completed && !lock.signal.aborted) await collect()
    await VaultApi.runGc().catch(() => undefined)
    const left = await refreshMigrationStatus()
    const { completed, failed } = getState()
    if (failed) toast.warning(`已加密 ${completed} 项，${failed} 项失败，可稍后重试`)
    else if (left === 0 && !signal.aborted) toast.success('隐私内容已全部加密')
  } catch (failure) {
    appLogger.error('[VaultMigration] 迁移失败', { error: failureText(failure) })
    toast.error(messageOf(failure, '加密旧数据失败，请重试'))
  } finally {
    lock.abort()
    setState({ running: false, currentName: undefined })
    recordsChanged('vault')
  }
}

async function encryptOne(file: VaultFile, isCompanion: boolean, signal: AbortSignal): Promise<void> {
  setState({ currentName: file.filename })
  // If the space is locked, this aborts the current file and prevents the next ones from starting.
  const onProgress = () => signal.throwIfAborted()
  try {
    onProgress()
    await VaultApi.adoptFile(file.id)
    await encryptFile(file, { signal, onProgress }, isCompanion)
    setState(({ completed }) => ({ completed: completed + 1 }))
  } catch (failure) {
    setState(({ failed }) => ({ failed: failed + 1 }))
    const text = isCompanion ? '实况视频加密失败' : '文件加密失败'
    appLogger.warn(`[VaultMigration] ${text}（原文件保持不变）`, { fileId: file.id, error: failureText(failure) })
  }
}
