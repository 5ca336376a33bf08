import { earlyToast } from '@/ui/overlays/earlyToast'

/** Returns the first files up to a limit. If more were chosen, a toast says so. */
export function capFileCount<Item>(files: readonly Item[], limit = Infinity): Item[] {
  if (files.length > limit) earlyToast.error(`一次最多添加 ${limit} 个文件，多余的已忽略`)
  return files.slice(0, limit)
}
