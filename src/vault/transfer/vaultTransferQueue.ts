import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { VaultApi, type VaultTransferKind } from '../api/VaultApi'
import type { VaultFile } from '../api/VaultFile'
import { hasVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { setVaultTransferActive } from '../session/vaultLocks'
import type { VaultStage } from './encryptFileIntoVault'
import { encryptFile, releaseFile } from './moveFile'
import { IDLE, NOTICE, useVaultTransferState, vaultTransferPercent, vaultTransferTitle } from './vaultTransferState'

export interface VaultTransferJob {
  kind: VaultTransferKind
  file: VaultFile
  /** Called when the file has been moved. */
  onDone?: () => void
}

const { getState: getVaultTransferState, setState } = useVaultTransferState

const LABELS: Record<VaultStage, string> = {
  downloading: '读取文件',
  encrypting: '加密上传',
  decrypting: '本机解密',
  uploading: '上传明文',
  verifying: '回读校验',
}
/** The part of a file's progress bar that each stage takes, as start and end. */
const SHARES: Record<VaultTransferKind, Partial<Record<VaultStage, [number, number]>>> = {
  encrypt: { downloading: [0, 0.12], encrypting: [0.12, 0.72], verifying: [0.72, 0.96] },
  release: { downloading: [0, 0.12], decrypting: [0.12, 0.45], uploading: [0.45, 0.85], verifying: [0.85, 0.96] },
}

const REPORT_EVERY_MS = 120
const NOTICE_EVERY_MS = 800

let jobs: VaultTransferJob[] = []
let stop = new AbortController()
let isWorking = false
let noticeAt = 0
const active = new Set<string>()

const idsOf = ({ file }: VaultTransferJob): string[] => [
  file.id,
  ...(file.livePhotoVideo ? [file.livePhotoVideo.id] : []),
]

function showNotice(): void {
  noticeAt = Date.now()
  // Waits for React to render the `VaultTransferCard`, if the open page has one.
  setTimeout(() => {
    const state = getVaultTransferState()
    // The card shows the same progress, so the toast isn't needed.
    if (!state.running || document.querySelector('[data-vault-transfer]')) return
    const { currentName, completed, total } = state
    const name = currentName ? ` · ${currentName}` : ''
    toast.loading(`${vaultTransferTitle(state)} ${Math.min(99, vaultTransferPercent(state))}%${name}`, {
      id: NOTICE,
      description: `进度 ${Math.min(completed + 1, total)}/${total}`,
    })
  })
}

/**
 * Returns a function that reports the progress of a file. When the transfer has been stopped, the returned function
 * throws an error, which ends the work on the file.
 */
function reporter(kind: VaultTransferKind, signal: AbortSignal) {
  let last: VaultStage | undefined
  let reportedAt = 0
  return (stage: VaultStage, done: number, total: number): void => {
    if (signal.aborted) throw new Error('隐私空间搬运已取消')
    const now = Date.now()
    if (stage === last && now - reportedAt < REPORT_EVERY_MS) return
    last = stage
    reportedAt = now
    const [from, to] = SHARES[kind][stage] ?? [0, 0]
    const currentProgress = from + (to - from) * (total ? Math.min(1, done / total) : 0)
    setState({ currentProgress, currentStage: LABELS[stage] })
    if (now - noticeAt >= NOTICE_EVERY_MS) showNotice()
  }
}

/** Moves a file out of the space. One that isn't encrypted yet doesn't need to be decrypted. */
async function takeOut(file: VaultFile, watch: Parameters<typeof releaseFile>[1], isCompanion = false): Promise<void> {
  if (file.encVersion) await releaseFile(file, watch, isCompanion)
  else await VaultApi.toggleVaultFile(file.id, false)
}

async function run({ kind, file }: VaultTransferJob, signal: AbortSignal): Promise<void> {
  if (!hasVaultMasterKey()) throw new Error('隐私空间已锁定，搬运已暂停')
  const watch = { signal, onProgress: reporter(kind, signal) }
  const companion = file.livePhotoVideo
  if (kind === 'encrypt') {
    if (!file.encVersion) await encryptFile(file, watch)
    if (companion && !companion.encVersion) await encryptFile(companion, watch, true)
  } else {
    // Moves the picture last, because the drive shows the live photo as soon as it has the picture.
    if (companion) await takeOut(companion, watch, true)
    await takeOut(file, watch)
  }
}

const aborted = (signal: AbortSignal): Promise<never> =>
  new Promise((_, reject) => {
    signal.addEventListener('abort', () => reject(new Error('隐私空间搬运已取消')))
  })

async function work(): Promise<void> {
  isWorking = true
  setVaultTransferActive(true)
  const { signal } = stop
  showNotice()
  while (jobs.length && !signal.aborted) {
    const job = jobs.shift()!
    const { kind, file } = job
    idsOf(job).forEach((id) => active.add(id))
    setState({ kind, currentName: file.filename, currentStage: null, currentProgress: 0 })
    try {
      // After a stop, the queue doesn't wait for the current file, which may still complete.
      await Promise.race([run(job, signal).then(job.onDone), aborted(signal)])
      setState(({ completed }) => ({ completed: completed + 1, currentProgress: 0 }))
    } catch (failure) {
      const details = { fileId: file.id, kind, error: failureText(failure) }
      if (signal.aborted) appLogger.info('[VaultTransfer] 已停止后台搬运', details)
      else {
        setState(({ failed }) => ({ failed: failed + 1, currentProgress: 0 }))
        appLogger.error('[VaultTransfer] 后台搬运失败（原文件保持不变）', details)
      }
    } finally {
      idsOf(job).forEach((id) => active.delete(id))
    }
  }
  isWorking = false
  setVaultTransferActive(false)
  showResult(signal.aborted)
  // A file that could not be moved out must appear in the space again.
  recordsChanged('vault')
  setState(IDLE)
  // New jobs may have been added while the last file was being stopped.
  if (jobs.length) start(jobs.length)
}

function showResult(isStopped: boolean): void {
  const { kind, completed, failed } = getVaultTransferState()
  const verb = kind === 'release' ? '移出' : '加密'
  const notice = { id: NOTICE, description: '' }
  if (failed) toast.warning(`${completed} 项已${verb}，${failed} 项未完成（可进入隐私空间后自动重试）`, notice)
  else if (isStopped) toast.info(`已停止${verb}，未完成的内容会保留原状`, notice)
  else if (!completed) toast.dismiss(NOTICE)
  else if (kind === 'release') toast.success(`已移出隐私空间，${completed} 项可在网盘查看`, notice)
  else toast.success(`已加密到隐私空间，${completed} 项完成`, notice)
}

function start(total: number): void {
  stop = new AbortController()
  setState({ ...IDLE, running: true, kind: jobs[0]!.kind, total })
  void work()
}

/** Adds transfers to the queue. They run one after the other in the background. */
export function enqueueVaultTransfers(added: readonly VaultTransferJob[]): void {
  if (!added.length) return
  jobs.push(...added)
  if (!isWorking) start(added.length)
  else if (!stop.signal.aborted) setState(({ total }) => ({ total: total + added.length }))
}

/** Stops the current transfer and empties the queue. Files that aren't finished stay where they are. */
export function cancelVaultTransfers(): void {
  if (!isWorking) return
  jobs = []
  stop.abort()
}

/** Whether the user has stopped the last transfer. A transfer that ended because the space was locked doesn't count. */
export const isTransferStopped = (): boolean => stop.signal.aborted && hasVaultMasterKey()

/** Files that are waiting or being moved. `runMigration` must not encrypt them at the same time. */
export const getActiveVaultTransferIds = (): ReadonlySet<string> => new Set([...active, ...jobs.flatMap(idsOf)])

window.addEventListener('vault:locked', cancelVaultTransfers)
