import { isLocalId } from '@/core/storage/localIds'
import { db } from '@/localdata/db'
import type { DiaryForm } from '../diaryForm'

/**
 * Photos that were added offline get a new id from the server. Returns a function that replaces their old ids in a form.
 * Otherwise the diary could show a photo twice, or a photo that the user has removed could come back.
 */
export async function replaceLocalPhotoIds(
  stored: DiaryForm,
  ...forms: DiaryForm[]
): Promise<(form: DiaryForm) => DiaryForm> {
  const sent = new Map<string, { id: string; url?: string }>()
  for (const { id } of forms.flatMap(({ images }) => images).filter((image) => isLocalId(image.id))) {
    const { cloudId, cloudUrl: url } = (await db.fileCache.get(id)) ?? {}
    if (cloudId)
      sent.set(id, stored.images.find((image) => image.id === cloudId) ?? { id: cloudId, ...(url && { url }) })
  }
  return (form) => ({
    ...form,
    images: form.images.map((image) => ({ ...image, ...sent.get(image.id), noteId: image.noteId })),
  })
}
