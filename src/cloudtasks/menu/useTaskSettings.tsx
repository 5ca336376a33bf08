import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { isRefusal } from '@/core/http/ApiError'
import { messageOf } from '@/core/text/messageOf'
import { RemoteJobsApi, type JobPermissionsView } from '@/services/RemoteJobsApi'
import {
  changedPermissions,
  normalizeJobPermissions,
  withChangedPermissions,
  type JobPermissions,
} from '@/settings/permissions/jobPermissions'
import { TaskPermissionsSheet } from '@/settings/permissions/TaskPermissionsSheet'
import { useBusy } from '@/ui/form/useBusy'

/** The permissions of a task, loaded at each opening. Unsaved changes are still there when the sheet opens again. */
export function useTaskSettings(taskId: string): { openSettings: () => void; settingsSheet: ReactNode } {
  const [isOpen, setIsOpen] = useState(false)
  const [known, setKnown] = useState<JobPermissionsView>()
  /** Unsaved changes. */
  const [changes, setChanges] = useState<Partial<JobPermissions>>({})
  const [isReset, setIsReset] = useState(false)
  const loading = useBusy()
  const saving = useBusy()
  const defaults = known && normalizeJobPermissions(known.defaults)
  const stored = isReset && defaults ? defaults : normalizeJobPermissions(known?.effective)
  const value = withChangedPermissions(stored, changes)

  const load = async () => {
    try {
      setKnown(await RemoteJobsApi.getPermissions(taskId))
    } catch (failure) {
      toast.error(messageOf(failure, '权限加载失败'))
      setIsOpen(false)
    }
  }
  const readKnown = () => {
    setKnown(undefined)
    void loading.run(load)
  }
  /** Applies the changes to the server's current permissions, because another device may have changed other ones. */
  const readWish = async (): Promise<JobPermissions> => {
    if (isReset) return value
    const { effective } = await RemoteJobsApi.getPermissions(taskId)
    return withChangedPermissions(normalizeJobPermissions(effective), changes)
  }
  const save = async () => {
    const { privacy, ...limits } = changes
    const isUnchanged = !Object.keys({ ...limits, ...privacy }).length
    if (isUnchanged && !isReset) {
      setIsOpen(false)
      return
    }
    const wish = isUnchanged ? { resetToDefault: true } : await readWish()
    const view = await RemoteJobsApi.updatePermissions(taskId, wish).catch((failure: unknown) => {
      // The change may have been saved although the response was lost, so the permissions are loaded again. Otherwise, if
      // the user now undid the change, the app would see nothing to save.
      if (!isRefusal(failure)) readKnown()
      throw failure
    })
    setKnown(view)
    setChanges({})
    setIsReset(false)
    setIsOpen(false)
    toast.success(view.overridden ? '任务权限已更新' : '已恢复全局默认权限')
  }
  const reset = () => {
    setChanges({})
    setIsReset(true)
  }
  return {
    openSettings: () => {
      setIsOpen(true)
      readKnown()
    },
    settingsSheet: (
      <TaskPermissionsSheet
        open={isOpen}
        onClose={() => setIsOpen(false)}
        value={value}
        defaults={defaults}
        onChange={(next) => setChanges(changedPermissions(stored, next))}
        onReset={defaults && reset}
        onSave={() => void saving.run(save, '权限保存失败')}
        isSaving={saving.isBusy}
        isLoading={!known}
      />
    ),
  }
}
