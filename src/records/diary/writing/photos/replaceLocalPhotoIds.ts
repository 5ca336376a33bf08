import { isLocalId } from '@/core/storage/localIds'
import { db } from '@/localdata/db'
import type { DiaryForm } from '../diaryForm'

/**
 * The stored diary has the server's ids of photos that were added offline, while a form still has their local ids.
 * Returns a function that replaces them in a form. Otherwise they would count as other photos, and a photo that was
 * removed here would come back.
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
