import { getStoredToken } from '@/core/http/httpCore'
import { saveDecryptedFile } from '@/media/saving/saveToDevice'
import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import { fetchRevision } from '../fetchRevision'
import type { DeliveryDownload } from './parseDeliveryDownload'

/** Downloads a file that the user has agreed to, and saves it on the device. */
export async function downloadDeliveryFile(target: DeliveryDownload, signal: AbortSignal): Promise<void> {
  const token = getStoredToken()
  if (!token) throw new Error('请登录后下载文件')
  const { kind, path, revision } = target
  const route = kind === 'project' ? `${target.route}?path=${encodeURIComponent(path ?? '')}` : target.route
  const answer = await fetchRevision({ route, revision, token, signal })
  // If another user has signed in meanwhile, the file must not be saved.
  const isDropped = () => signal.aborted || getStoredToken() !== token

  if (kind === 'webpage') {
    const { title, html } = ((await answer.json().catch(() => null)) ?? {}) as { title?: unknown; html?: unknown }
    if (typeof title !== 'string' || typeof html !== 'string' || !html) throw new Error('网页内容不可用，请重新确认')
    if (!isDropped()) await exportHtmlFile(title, html)
    return
  }
  const file = await answer.blob()
  if (isDropped()) return
  const name = deliveredFileName(target, readFileName(answer.headers.get('Content-Disposition')))
  await saveDecryptedFile(file, name, file.type)
}

function readFileName(disposition: string | null): string {
  const encoded = /filename\*=UTF-8''([^;]*)/i.exec(disposition ?? '')?.[1] ?? ''
  try {
    return decodeURIComponent(encoded)
  } catch {
    return ''
  }
}

export function deliveredFileName({ kind, path = '' }: DeliveryDownload, sentName: string): string {
  if (kind === 'project') return path.slice(path.lastIndexOf('/') + 1)
  if (kind === 'wechat') return /^聊天记录_\d{8}_\d{6}\.zip$/.test(sentName) ? sentName : '微信聊天记录.zip'
  return (
    sentName
      // oxlint-disable-next-line no-control-regex
      .replace(/[\\/:*?"<>|\u0000-\u001f\u007f]/g, '_')
      .trim()
      .replace(/^\.+|\.+$/g, '') || '照片'
  )
}
