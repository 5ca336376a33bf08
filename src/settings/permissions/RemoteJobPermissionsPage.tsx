import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { AssistantSettings } from '@/services/AssistantSettings'
import { assistantSettingsQuery, saveAssistantSettings } from '@/services/assistantSettingsRecord'
import { Button } from '@/ui/form/Button'
import { CachedContentNotice, OfflineEmptyState } from '@/ui/overlays/offlineNotices'
import { Card } from '@/ui/page/Card'
import { LoadingBlock } from '../LoadingBlock'
import { SettingsFrame } from '../SettingsFrame'
import {
  changedPermissions,
  normalizeJobPermissions,
  withChangedPermissions,
  type JobPermissions,
} from './jobPermissions'
import { TaskPermissionsEditor } from './TaskPermissionsEditor'

const DEFAULTS: AssistantSettings = { remoteJobPermissions: normalizeJobPermissions(undefined) }

const NO_CHANGES: Partial<JobPermissions> = { privacy: {} }

/** The default permissions of new cloud tasks. */
export function RemoteJobPermissionsPage() {
  const isOnline = useOnlineStatus()
  const { data, isInitialLoading, isRefreshing, refresh } = useLocalFirstQuery(assistantSettingsQuery)
  const isLoading = !data && (isInitialLoading || isRefreshing)
  const saved = normalizeJobPermissions(data?.remoteJobPermissions)
  const [changes, setChanges] = useState(NO_CHANGES)
  const { isBusy: isSaving, run } = useFormDraft('task-permissions', 'default', changes, setChanges)

  const save = async () => {
    // This also updates `data`, so the changes are no longer needed.
    const outcome = await saveAssistantSettings({ remoteJobPermissions: changes }, DEFAULTS)
    setChanges(NO_CHANGES)
    if (outcome === 'saved') toast.success('默认权限已保存，之后新建的任务会沿用')
    else toast.info('已保存在本机，联网后同步生效')
  }
  const saveLabel = isOnline ? '保存' : '保存（需联网）'
  const saveButton = {
    disabled: !data || !isOnline,
    busy: isSaving,
    onClick: () => void run(save, '默认权限保存失败'),
    children: isSaving ? '保存中…' : saveLabel,
  }
  return (
    <SettingsFrame title="任务权限" actions={<Button variant="ghost" size="sm" {...saveButton} />}>
      <Card className="grid gap-2 text-muted-foreground">
        <h2 className="text-base font-semibold text-foreground">默认授权与隐私范围</h2>
        <p>
          新建云任务时默认沿用这里的设置（含单任务出网上限，默认 200 MB，可设 50 MB–2
          GB）；单个任务可以在任务页右上角的盾牌按钮里单独覆盖。
          修改只影响之后新建的任务，已经在跑的任务不会中途变更数据范围。
        </p>
        <p>
          出网流量按实际用量计入积分（云沙箱 ¥0.8/GB）；除单任务上限外，每人每天还有总额度（默认 1
          GB，次日恢复），当天用满后新建联网任务会被拒绝。
        </p>
      </Card>
      {isLoading && <LoadingBlock text="正在加载默认权限…" className="h-96" />}
      {!data && !isLoading && isOnline && (
        <OfflineEmptyState title="默认权限加载失败，请稍后重试" onRetry={() => void refresh({ force: true })} />
      )}
      {!data && !isOnline && (
        <OfflineEmptyState title="暂无离线内容" description="联网后打开过此页，断网也能查看上次的默认权限" />
      )}
      {data && (
        <>
          {!isOnline && <CachedContentNotice className="px-1" />}
          <TaskPermissionsEditor
            value={withChangedPermissions(saved, changes)}
            onChange={(next) => setChanges(changedPermissions(saved, next))}
            disabled={isSaving || !isOnline}
          />
          <Button data-keep-clear="edge" {...saveButton} />
        </>
      )}
    </SettingsFrame>
  )
}
