import { postForm } from './uploadCalls'
import { uploadRefused } from './uploadErrors'
import type { UploadRecord } from './uploadRequest'

interface KindUploadOptions {
  fileName: string
  duration?: number
  purpose?: string
  /** The date, place and camera of a photo. */
  exif?: object
  /** The video of a motion photo. */
  video?: Blob | null
  timeoutMs?: number
  /** Must be the same for every retry, so that the server stores the file only once if a response was lost. */
  requestId?: string
}

/**
 * Uploads a file in one request. Its errors show whether the connection failed or the server refused the file: the
 * upload queue gives up after several refusals, but never because of the connection.
 */
export async function uploadFileByKind(
  file: Blob,
  kind: 'image' | 'audio' | 'video' | 'file',
  { fileName, duration, purpose, exif = {}, video, timeoutMs = 180_000, requestId }: KindUploadOptions,
): Promise<UploadRecord> {
  const form = new FormData()
  form.append(video ? 'image' : 'file', file, fileName)
  if (video) form.append('video', video, fileName.replace(/\.[^.]*$/, '.mp4'))
  if (Object.keys(exif).length) form.append('exif', JSON.stringify(exif))
  if (Number.isFinite(duration)) form.append('duration', String(Math.round(duration!)))
  if (purpose) form.append('purpose', purpose)
  const answer = await postForm(video ? '/upload/live-photo' : `/upload/${kind}`, form, { timeoutMs, requestId })
  if (!answer.ok) throw uploadRefused(answer.status, await answer.text(), `上传失败（HTTP ${answer.status}）`)
  const stored = (await answer.json().catch(() => null)) as (UploadRecord & { image?: UploadRecord }) | null
  const record = video ? stored?.image : stored
  if (!record?.id) throw new Error('上传失败：响应缺少 id')
  return record
}

export async function uploadImageFile(
  file: Blob,
  fileName = 'diary.webp',
  requestId?: string,
): Promise<{ id: string; url: string }> {
  const { id, url } = await uploadFileByKind(file, 'image', { fileName, requestId })
  return { id, url }
}
