/*
 * Shows how much space the caches take up and lets the user clear them. If some changes haven't
 * reached the server, a second card offers to send them again or to give them up. The figures and
 * all actions come from `useStorageManagement`, and its one busy flag disables every button here,
 * so no second action can be started from the page while one is running.
 */
import { CircleAlert, RefreshCw, Trash2 } from 'lucide-react'
import { formatFileSize } from '@/core/text/formatFileSize'
import { Button } from '@/ui/form/Button'
import { Card } from '@/ui/page/Card'
import { SettingsFrame } from '../SettingsFrame'
import { useStorageManagement } from './useStorageManagement'

export function StorageManagementPage() {
  // `figures` is undefined until it has been loaded. Until then the card for unsent changes stays
  // hidden, and the cache card shows a dash.
  const { figures, isBusy, reload, clearCaches, discardUnsent, retryUnsent } = useStorageManagement()
  return (
    <SettingsFrame
      title="存储与缓存"
      actions={
        <Button
          variant="ghost"
          size="sm"
          className="font-normal"
          aria-label="刷新缓存占用"
          disabled={isBusy}
          onClick={() => void reload()}
        >
          <RefreshCw className="size-4" aria-hidden />
          刷新
        </Button>
      }
    >
      <CacheCard bytes={figures?.cachedBytes} isBusy={isBusy} onClear={() => void clearCaches()} />
      {!!figures?.unsent && (
        <Card className="border-destructive/50 p-5">
          <h2 className="flex items-center gap-2 text-base font-semibold text-destructive">
            <CircleAlert className="size-5" aria-hidden />
            有些修改还没保存到云端
          </h2>
          <p className="mt-1 mb-4 text-balance wrap-anywhere break-keep text-muted-foreground">
            请联网后重新同步。如果不再需要这些修改，可以放弃。
          </p>
          <div className="grid grid-cols-2 gap-2.5">
            <Button variant="secondary" disabled={isBusy} onClick={() => void retryUnsent()}>
              重新同步
            </Button>
            <Button variant="destructive" disabled={isBusy} onClick={() => void discardUnsent()}>
              放弃修改
            </Button>
          </div>
        </Card>
      )}
    </SettingsFrame>
  )
}

/**
 * Clearing stays disabled until the size is known.
 */
function CacheCard({ bytes, isBusy, onClear }: { bytes?: number; isBusy: boolean; onClear: () => void }) {
  // Compared with undefined because 0 bytes is a valid size: it is shown as a figure and leaves
  // the button enabled.
  const isKnown = bytes !== undefined
  // The text is split at the space to print the unit smaller, so "12 MB" would give "12" and "MB".
  // The dash has no second part, which leaves `unit` undefined and omits its element.
  const [figure, unit] = isKnown ? formatFileSize(bytes).split(' ') : ['—']
  return (
    <Card className="p-5">
      <p className="text-muted-foreground">缓存占用空间</p>
      <p className="mt-0.5 text-3xl font-semibold tabular-nums">
        {figure} {unit && <span className="text-base font-normal text-muted-foreground">{unit}</span>}
      </p>
      <p className="mt-2 mb-5 text-balance wrap-anywhere break-keep text-muted-foreground">
        清理可释放空间，不会删除你的日记、照片等内容。
      </p>
      <Button className="w-full" disabled={isBusy || !isKnown} onClick={onClear}>
        <Trash2 className="size-4" aria-hidden />
        清理缓存
      </Button>
      <p className="mt-2.5 text-center text-xs text-muted-foreground">清理后，部分内容需要联网才能再次查看。</p>
    </Card>
  )
}
