import { useState, type ReactNode } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isNativeApp } from '@/core/platform/platform'
import { summarizeList } from '@/core/text/summarizeList'
import { VaultDownloadConfirmDialog } from '@/media/private/VaultDownloadConfirmDialog'
import { numberedName, safeFileName } from '@/media/saving/fileNames'
import type { SaveTarget } from '@/media/saving/saveToDevice'

export interface Downloadable {
  id: string
  filename?: string | null
  title?: string | null
}

interface DownloadManyOptions<Item> {
  save: (item: Item, filename: string) => Promise<SaveTarget>
  /** Asks for a confirmation, because the files are saved unencrypted. */
  isPrivate?: boolean
  /** For files without a name. */
  fallbackName?: string
  /** Called if some files have failed, with the ids of those that were saved and need no retry. */
  onPartlySaved?: (savedIds: readonly string[]) => void
}

const PAUSE_MS = 400

/** Browsers drop downloads that follow each other too closely. */
export const pauseBetweenDownloads = () => new Promise((resolve) => setTimeout(resolve, PAUSE_MS))

/** Downloads files one by one and shows the progress. */
export function useDriveDownloadMany<Item extends Downloadable>(
  options: DownloadManyOptions<Item>,
): {
  downloadMany: (items: readonly Item[]) => void
  downloadConfirmDialog: ReactNode
} {
  const [waiting, setWaiting] = useState<readonly Item[]>([])
  const start = (items: readonly Item[]) => void downloadAll(items, options)
  return {
    downloadMany: (items) => {
      if (options.isPrivate) setWaiting(items)
      else start(items)
    },
    downloadConfirmDialog: options.isPrivate && (
      <VaultDownloadConfirmDialog
        open={waiting.length > 0}
        count={waiting.length}
        onOpenChange={() => setWaiting([])}
        onConfirm={() => start(waiting)}
      />
    ),
  }
}

export async function downloadAll<Item extends Downloadable>(
  items: readonly Item[],
  options: DownloadManyOptions<Item>,
) {
  const { save, isPrivate, fallbackName = 'file' } = options
  if (!items.length) return
  const verb = isNativeApp() ? '保存' : '下载'
  const prefix = `正在${isPrivate ? '解密并' : ''}${verb}`
  const notice = toast.loading(items.length > 1 ? `${prefix} ${items.length} 个文件…` : `${prefix}…`)
  const targets = new Map<Item, SaveTarget>()
  // Each file needs another name: on a phone, a second file of the same name would overwrite the first one.
  const taken = new Set<string>()
  const key = (name: string) => safeFileName(name).toLowerCase()
  for (const [at, item] of items.entries()) {
    const name = numberedName(item.filename || item.title || fallbackName, (each) => taken.has(key(each)))
    taken.add(key(name))
    try {
      targets.set(item, await save(item, name))
    } catch (failure) {
      appLogger.error('[Drive] 下载文件失败', { id: item.id, error: failureText(failure) })
    }
    if (at === items.length - 1) break
    toast.loading(`${prefix} ${at + 1}/${items.length}…`, { id: notice })
    await pauseBetweenDownloads()
  }
  toast.dismiss(notice)
  const missing = items.filter((item) => !targets.has(item))
  const [target] = targets.values()
  if (target && missing.length) options.onPartlySaved?.([...targets.keys()].map(({ id }) => id))
  const names = missing.map(({ filename, title }) => `「${filename || title || fallbackName}」`)
  const which = { description: items.length > 1 ? `未${verb}：${summarizeList(names)}` : undefined }
  if (!target) toast.error(`${verb}失败，请重试`, which)
  else if (missing.length) toast.warning(`已保存 ${targets.size} 个，${missing.length} 个失败`, which)
  else if (targets.size > 1) toast.success(`已保存 ${targets.size} 个文件`)
  else toast.success({ gallery: '已保存到相册', documents: '已保存到本地', browser: '已下载' }[target])
}
