/*
 * Holds what is shown at each stage of a package update: the offer, the progress, the missing
 * permission and the result. The components keep no state and don't touch the update service; they
 * draw their props and pass taps on through callbacks. Headings and button rows come from the
 * shared update overlay.
 */
import { Download, TriangleAlert, Upload } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import type { ApkVersionInfo } from './ApkUpdateService'
import { ReleaseNotesList } from './ReleaseNotesList'
import { UpdateButtons, UpdateHeading } from './UpdateOverlay'
import { UpdateResult, type UpdateResultProps } from './UpdateResult'

interface ConfirmProps {
  versionInfo: ApkVersionInfo
  /**
   * `ApkUpdateHost` connects this to `dismissAndSkip`, so it also stops this version from being
   * offered again.
   */
  onLater: () => void
  onConfirm: () => void
}

export const ApkUpdateConfirmDialog = ({ versionInfo, onLater, onConfirm }: ConfirmProps) => (
  <>
    <UpdateHeading icon={Upload} title="发现新版本">
      <p className="text-sm text-muted-foreground tabular-nums">v{versionInfo.versionName}</p>
    </UpdateHeading>
    <ReleaseNotesList notes={versionInfo.updateContent} />
    <p className="text-xs text-muted-foreground">本次为完整包更新，下载后需手动完成安装</p>
    <UpdateButtons>
      <Button variant="secondary" onClick={onLater}>
        稍后更新
      </Button>
      <Button onClick={onConfirm}>立即更新</Button>
    </UpdateButtons>
  </>
)

/**
 * Has no buttons, so the user can't cancel from here while a download or installation is running.
 */
export const ApkUpdateProgressDialog = ({ message }: { message: string }) => (
  <UpdateHeading icon={Download} iconClassName="animate-breathe" title={message} />
)

interface PermissionProps {
  onCancel: () => void
  onOpenSettings: () => void
  onRetry: () => void
}

/**
 * Opening the settings doesn't continue the update. The user comes back and taps retry, which asks
 * for the permission state again.
 */
export const InstallPermissionDialog = ({ onCancel, onOpenSettings, onRetry }: PermissionProps) => (
  <>
    <UpdateHeading icon={TriangleAlert} iconClassName="text-warning" title="需要开启安装权限">
      <p className="text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
        请在系统设置中允许「岚汐记」安装未知应用，开启后返回点击重试
      </p>
    </UpdateHeading>
    <UpdateButtons>
      <Button variant="secondary" onClick={onCancel}>
        取消
      </Button>
      <Button onClick={onOpenSettings}>去开启</Button>
    </UpdateButtons>
    <Button variant="ghost" onClick={onRetry}>
      已开启，重试
    </Button>
  </>
)

/**
 * The label stands before the spread, so a `closeLabel` in the props replaces it.
 */
export const ApkUpdateResultDialog = (props: UpdateResultProps) => <UpdateResult closeLabel="知道了" {...props} />
