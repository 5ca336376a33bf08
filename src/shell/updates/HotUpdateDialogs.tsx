/*
 * Renders the content of the three kinds of update dialog: the question whether to update, the
 * running update and the final result. The components hold no state. What they show comes in as
 * props and each button only calls a callback, so the caller decides which one is visible and what
 * a click does.
 */
import { Download, RefreshCw, Upload } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { ProgressBar } from '@/ui/page/ProgressBar'
import type { HotUpdateManifest, HotUpdateProgress } from './HotUpdateService'
import { ReleaseNotesList } from './ReleaseNotesList'
import { UpdateButtons, UpdateHeading } from './UpdateOverlay'
import { UpdateResult, type UpdateResultProps } from './UpdateResult'

const TITLE = '发现新版本'

interface ConfirmProps {
  versionInfo: HotUpdateManifest
  onLater: () => void
  onConfirm: () => void
}

/**
 * The message is left out if it is empty or equals the title, because the heading already shows
 * that text.
 */
export const HotUpdateConfirmDialog = ({ versionInfo: { version, message }, onLater, onConfirm }: ConfirmProps) => (
  <>
    <UpdateHeading icon={Upload} title={TITLE}>
      <p className="text-sm text-muted-foreground tabular-nums">v{version}</p>
    </UpdateHeading>
    {message && message !== TITLE && <ReleaseNotesList notes={[message]} />}
    <UpdateButtons>
      <Button variant="secondary" onClick={onLater}>
        稍后更新
      </Button>
      <Button onClick={onConfirm}>立即更新</Button>
    </UpdateButtons>
  </>
)

interface ProgressProps extends Pick<HotUpdateProgress, 'status' | 'progress' | 'message'> {
  onCancel: () => void
}

/**
 * Cancelling is offered only during the download. 'extracting' is reported once the restart has
 * begun, and from then on `HotUpdater.cancel` does nothing.
 */
export function HotUpdateProgressDialog({ status, progress, message, onCancel }: ProgressProps) {
  const isDownloading = status === 'downloading'
  return (
    <>
      <UpdateHeading
        icon={isDownloading ? Download : RefreshCw}
        iconClassName={isDownloading ? 'animate-breathe' : 'animate-spin'}
        title={message}
      />
      <ProgressBar value={progress} ariaLabel="更新进度" className="w-full" />
      {status === 'extracting' && (
        <p className="text-xs text-muted-foreground">
          更新包已下载，正在重启应用（通常 5~15 秒）；若超过 30 秒仍无反应， 可关闭 App 后重新打开完成更新
        </p>
      )}
      {isDownloading && (
        <Button variant="ghost" onClick={onCancel}>
          取消
        </Button>
      )}
    </>
  )
}

export const HotUpdateResultDialog = (props: UpdateResultProps) => <UpdateResult closeLabel="关闭" {...props} />
