import { toast } from 'sonner'

interface UpdateCheck {
  isUpdating: boolean
  hasCheckFailed: boolean
}

/** Tells the user why a manual check has found no update. */
export function toastNoUpdate(...checks: UpdateCheck[]): void {
  if (checks.some(({ isUpdating }) => isUpdating)) toast.info('正在更新，请稍候')
  else if (checks.some(({ hasCheckFailed }) => hasCheckFailed)) toast.error('检查更新失败，请稍后重试')
  else toast.success('已是最新版本')
}
