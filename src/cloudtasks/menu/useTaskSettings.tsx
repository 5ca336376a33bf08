import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { messageOf } from '@/core/text/messageOf'
import { RemoteJobsApi, type JobPermissionsView } from '@/services/RemoteJobsApi'
import { normalizeJobPermissions, type JobPermissions } from '@/settings/permissions/jobPermissions'
import { TaskPermissionsSheet } from '@/settings/permissions/TaskPermissionsSheet'
import { useBusy } from '@/ui/form/useBusy'

/** What this task may do. What was changed and not saved is there when it is opened again. */
export function useTaskSettings(taskId: string): { openSettings: () => void; settingsSheet: ReactNode } {
  const [isOpen, setIsOpen] = useState(false)
  const [known, setKnown] = useState<JobPermissionsView>()
  /** Undefined: as it stands. */
  const [draft, setDraft] = useState<JobPermissions>()
  const [isReset, setIsReset] = useState(false)
  const loading = useBusy()
  const saving = useBusy()
  const value = draft ?? normalizeJobPermissions(known?.effective)
  const defaults = known && normalizeJobPermissions(known.defaults)

  const take = (view: JobPermissionsView) => {
    setKnown(view)
    setDraft(undefined)
    setIsReset(false)
  }
  const load = async () => {
    try {
      take(await RemoteJobsApi.getPermissions(taskId))
    } catch (failure) {
      toast.error(messageOf(failure, '权限加载失败'))
      setIsOpen(false)
    }
  }
  const save = async () => {
    const { egressMode, egressLimitBytes, privacy } = value
    const wish = isReset ? { resetToDefault: true } : { egressMode, egressLimitBytes, privacy }
    const view = await RemoteJobsApi.updatePermissions(taskId, wish)
    take(view)
    setIsOpen(false)
    toast.success(view.overridden ? '任务权限已更新' : '已恢复全局默认权限')
  }
  const reset = () => {
    setDraft(defaults)
    setIsReset(true)
  }
  return {
    openSettings: () => {
      setIsOpen(true)
      if (!known) void loading.run(load)
    },
    settingsSheet: (
      <TaskPermissionsSheet
        open={isOpen}
        onClose={() => saving.isBusy || setIsOpen(false)}
        value={value}
        defaults={defaults}
        onChange={(next) => {
          setDraft(next)
          setIsReset(false)
        }}
        onReset={defaults && reset}
        onSave={() => void saving.run(save, '权限保存失败')}
        isSaving={saving.isBusy}
        isLoading={!known}
      />
    ),
  }
}
