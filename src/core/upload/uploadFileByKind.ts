import { postForm } from './uploadCalls'
import { uploadRefused } from './uploadErrors'
import type { UploadRecord } from './uploadRequest'

interface KindUploadOptions {
  fileName: string
  duration?: number
  purpose?: string
  timeoutMs?: number
  /** The same for every try: the answer to an earlier one may have been lost. */
  requestId?: string
}

/** One plain post, for uploads that wait in a queue: its failures tell a lost link from a refusal. */
export async function uploadFileByKind(
  file: Blob,
  kind: 'image' | 'audio' | 'video' | 'file',
  { fileName, duration, purpose, timeoutMs = 180_000, requestId }: KindUploadOptions,
): Promise<UploadRecord> {
  const form = new FormData()
  form.append('file', file, fileName)
  if (Number.isFinite(duration)) form.append('duration', String(Math.round(duration!)))
  if (purpose) form.append('purpose', purpose)
  const answer = await postForm(`/upload/${kind}`, form, { timeoutMs, requestId })
  if (!answer.ok) throw uploadRefused(answer.status, await answer.text(), `上传失败（HTTP ${answer.status}）`)
  const record = (await answer.json().catch(() => null)) as UploadRecord | null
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
