import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { Skeleton } from '@/ui/page/Skeleton'
import { summarizeJobPermissions, type JobPermissions } from './jobPermissions'
import { TaskPermissionsEditor } from './TaskPermissionsEditor'

interface TaskPermissionsSheetProps {
  open: boolean
  onClose: () => void
  value: JobPermissions
  /** The default permissions of all tasks. Undefined until they are loaded. */
  defaults?: JobPermissions
  onChange: (value: JobPermissions) => void
  onSave: () => void
  onReset?: () => void
  isSaving?: boolean
  isLoading?: boolean
  /** Set if the permissions couldn't be loaded. */
  onRetry?: () => void
  subtitle?: string
}

/** Edits the permissions of a single task. */
export function TaskPermissionsSheet(props: TaskPermissionsSheetProps) {
  const { open, onClose, value, defaults, onChange, onSave, onReset, isSaving = false, isLoading = false } = props
  const { onRetry, subtitle = '这些权限只影响本次任务；已下发到沙箱的数据无法收回，改动从下一轮开始生效。' } = props
  return (
    <BottomSheet
      open={open}
      isBusy={isSaving}
      onClose={onClose}
      title="权限与隐私"
      subtitle={subtitle}
      contentClassName="grid content-start gap-1.5"
      footer={
        <>
          {onReset && (
            <Button variant="outline" disabled={isSaving || isLoading} onClick={onReset}>
              恢复全局默认
            </Button>
          )}
          <Button className="grow" busy={isSaving} disabled={isLoading} onClick={onSave}>
            {isSaving ? '保存中…' : '保存'}
          </Button>
        </>
      }
    >
      {onRetry ? (
        <LoadFailed title="权限加载失败" message="" onRetry={onRetry} />
      ) : isLoading ? (
        <div role="status" aria-label="正在读取任务权限…">
          <Skeleton className="h-96 rounded-card" />
        </div>
      ) : (
        <>
          {defaults && (
            <p className="rounded-inner bg-fill px-3 py-2 text-xs text-muted-foreground">
              全局默认：{summarizeJobPermissions(defaults)}
            </p>
          )}
          <TaskPermissionsEditor value={value} onChange={onChange} isOnSheet />
        </>
      )}
    </BottomSheet>
  )
}
