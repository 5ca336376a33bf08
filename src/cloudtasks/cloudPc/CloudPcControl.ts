import { createStore } from 'zustand'
import { isRefusal } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { ProjectsApi, type CloudPcSettings, type CloudPcState } from '@/services/ProjectsApi'
import { isDiskExpired } from '../projects/manage/projectDeletion'
import { statusLook, type CloudPcAction, type PowerAction } from './cloudPcTexts'

export type DiskWork = 'init' | 'expand' | 'renew'

interface CloudPcControlState extends CloudPcState {
  /** The user is waiting for the state to load. It isn't set by background polling. */
  isLoading: boolean
  pending?: CloudPcAction
  /** A restart was requested, and the PC isn't running again yet. */
  isRestarting: boolean
  actionError?: string
  loadError?: string
  isSaving: boolean
  /**
   * The setting whose last change got no response. The server may have saved the new value, so the user can choose the
   * old value again, although it is still shown as the current one.
   */
  unsureSetting?: keyof CloudPcSettings
  settingsError?: { field: keyof CloudPcSettings; text: string }
  diskWork?: DiskWork
  diskError?: string
}

const POWER_FAILED: Record<PowerAction, string> = {
  start: '开机失败，请稍后重试',
  stop: '关机失败，请稍后重试',
  restart: '重启失败，请稍后重试',
}
const DISK_FAILED: Record<DiskWork, string> = {
  init: '磁盘初始化失败，请稍后重试',
  expand: '磁盘扩容失败，请稍后重试',
  renew: '磁盘续费失败，请稍后重试',
}

/**
 * Holds the state of the cloud PC and sends commands to it. A loaded state never overwrites a change that was made
 * while it was loading.
 */
export class CloudPcControl {
  readonly store = createStore<CloudPcControlState>(() => ({ isLoading: false, isRestarting: false, isSaving: false }))
  private loads = 0
  private writes = 0

  readonly load = async ({ isBackground = false } = {}): Promise<void> => {
    const { isLoading, pending } = this.store.getState()
    if (isBackground && (isLoading || pending)) return
    this.loads += 1
    const { loads, writes } = this
    const isCurrent = () => loads === this.loads && writes === this.writes
    if (!isBackground) this.store.setState({ isLoading: true })
    try {
      const { pc = null, settings = null, disk = null, diskOptions = null } = await ProjectsApi.cloudPc()
      if (isCurrent()) {
        this.store.setState({ pc, settings, disk, diskOptions, loadError: undefined, unsureSetting: undefined })
        this.endRestart()
      }
    } catch (failure) {
      if (isCurrent()) {
        appLogger.warnUnlessTransient('[Projects] 云电脑状态加载失败', failure)
        this.store.setState({ loadError: messageOf(failure, '云电脑状态加载失败，请重试') })
        // Thrown so that `usePolling` increases the interval while the server has problems.
        if (isBackground) throw failure
      }
    } finally {
      if (!isBackground && loads === this.loads) this.store.setState({ isLoading: false })
    }
  }

  /** Called when the page is left. Responses that are still on their way are ignored. */
  readonly ignoreResponses = (): void => {
    this.loads += 1
    this.store.setState({ isLoading: false })
  }

  readonly act = async (action: CloudPcAction): Promise<void> => {
    if (this.store.getState().pending) return
    this.store.setState({ pending: action, actionError: undefined, isRestarting: action === 'restart' })
    let isUnknown = false
    try {
      if (action === 'update') await this.update()
      else {
        const pc = await this.write(() => ProjectsApi.powerCloudPc(action))
        isUnknown = !pc
        if (pc) this.store.setState((now) => ({ pc: { ...now.pc, ...pc }, loadError: undefined }))
      }
      this.endRestart()
    } catch (failure) {
      const otherwise = action === 'update' ? '节点更新失败，请稍后重试' : POWER_FAILED[action]
      this.store.setState({ actionError: messageOf(failure, otherwise), isRestarting: false })
    }
    this.store.setState({ pending: undefined })
    if (isUnknown) await this.load()
  }

  readonly changeSetting = async (field: keyof CloudPcSettings, value: number): Promise<boolean> => {
    if (this.store.getState().isSaving) return false
    this.store.setState({ isSaving: true, settingsError: undefined })
    try {
      const settings = await this.write(() => ProjectsApi.updateCloudPcSettings({ [field]: value }))
      this.store.setState({ settings, isSaving: false, unsureSetting: undefined })
      return true
    } catch (failure) {
      const text = messageOf(failure, '设置失败，请稍后重试')
      const unsureSetting = isRefusal(failure) ? this.store.getState().unsureSetting : field
      this.store.setState({ settingsError: { field, text }, isSaving: false, unsureSetting })
      return false
    }
  }

  /** Creates, expands or renews the disk. A renewal doesn't need `sizeGb`. */
  readonly changeDisk = async (work: DiskWork, sizeGb = 0): Promise<boolean> => {
    if (this.store.getState().diskWork) return false
    this.store.setState({ diskWork: work, diskError: undefined })
    /** If the response is lost, finds out whether the disk was changed. */
    const look = async () => {
      const now = await ProjectsApi.cloudPc()
      // `paidUntil` can't show whether a renewal has worked: the server calculates this date anew for each response.
      const isDone = now.disk && (work === 'renew' ? !isDiskExpired(now.disk) : now.disk.sizeGb === sizeGb)
      return isDone ? now : undefined
    }
    const calls = {
      init: () => ProjectsApi.initCloudPcDisk({ sizeGb, acceptDiskPolicy: true }, look),
      expand: () => ProjectsApi.expandCloudPcDisk(sizeGb, look),
      renew: () => ProjectsApi.renewCloudPcDisk(look),
    }
    try {
      const { disk = null, diskOptions } = await this.write(calls[work])
      this.store.setState((now) => ({ disk, diskOptions: diskOptions ?? now.diskOptions, diskWork: undefined }))
      return true
    } catch (failure) {
      // When the server refuses (for example for lack of credits), its own text is shown, whatever its language.
      const text = isRefusal(failure) && (failure as Error).message.trim()
      this.store.setState({ diskError: text || messageOf(failure, DISK_FAILED[work]), diskWork: undefined })
      return false
    }
  }

  readonly clearErrors = (): void => this.store.setState({ settingsError: undefined, diskError: undefined })

  private async update(): Promise<void> {
    const { status, currentBuildId, latestBuildId } = await this.write(() => ProjectsApi.updateCloudPcNode())
    const isUpdating = status === 'updating'
    this.store.setState(({ pc }) => {
      if (!pc) return {}
      const node = {
        currentBuildId: isUpdating ? currentBuildId : (pc.node?.currentBuildId ?? latestBuildId),
        latestBuildId,
        updateAvailable: isUpdating,
        updateStatus: isUpdating ? ('updating' as const) : ('done' as const),
        updateError: null,
        updatedAt: isUpdating ? pc.node?.updatedAt : new Date().toISOString(),
      }
      return { pc: { ...pc, node }, loadError: undefined }
    })
  }

  /** Sends a change. Loads that began before the server answered are ignored, because they may lack the change. */
  private async write<T>(call: () => Promise<T>): Promise<T> {
    this.writes += 1
    try {
      return await call()
    } finally {
      this.writes += 1
    }
  }

  private endRestart(): void {
    const { pc, isRestarting } = this.store.getState()
    if (isRestarting && !statusLook(pc).isPassing) this.store.setState({ isRestarting: false })
  }
}
