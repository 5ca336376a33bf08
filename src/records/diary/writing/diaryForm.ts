import { formatClockTime } from '@/core/text/dateTexts'
import { mergeTexts } from '@/core/text/mergeTexts'
import type { DiaryEntry, DiaryInput, DiaryPatch } from '@/services/DiariesApi'
import { diaryDay } from '../cards/diaryDay'
import { sanitizeLocationText } from '../places/placeTexts'
import type { DiaryPhoto } from '../reading/diaryPhotos'

export interface DiaryFormPhoto extends DiaryPhoto {
  /** The jotting from which the photo came. */
  noteId?: string
}

/** The fields of a diary that the user can edit. */
export interface DiaryForm {
  content: string
  mood: string
  location: string
  tags: string[]
  /** YYYY-MM-DD */
  date: string
  /** HH:mm, or empty. */
  time: string
  images: DiaryFormPhoto[]
}

export const emptyForm = (date: string, time: string): DiaryForm => ({
  content: '',
  mood: '',
  location: '',
  tags: [],
  date,
  time,
  images: [],
})

export function readForm(diary: DiaryEntry, otherwiseDay: string): DiaryForm {
  const { content, mood, location, tags, date, time, images } = diary
  return {
    content: content ?? '',
    mood: mood ?? '',
    location: sanitizeLocationText(location),
    tags: tags ?? [],
    date: diaryDay(date) || otherwiseDay,
    time: time ?? '',
    images: (images ?? []).map((image) => ({ ...image, noteId: '' })),
  }
}

const FIELDS = ['content', 'mood', 'location', 'tags', 'date', 'time', 'images'] as const
type Field = (typeof FIELDS)[number]

const isSame = (field: Field, a: DiaryForm, b: DiaryForm): boolean =>
  field === 'images'
    ? a.images.length === b.images.length && a.images.every(({ id }, at) => id === b.images[at]!.id)
    : JSON.stringify(a[field] ?? '') === JSON.stringify(b[field] ?? '')

export const withoutJotted = (form: DiaryForm): DiaryForm => ({
  ...form,
  images: form.images.filter(({ noteId }) => !noteId),
})

/** What was changed since the diary was loaded or saved. */
export const changedFields = (form: DiaryForm, saved: DiaryForm): Field[] =>
  FIELDS.filter((field) => !isSame(field, form, saved))

/**
 * The changed fields for the screens that show the diary. The date is left out, because it has another format there.
 */
export const shownChanges = (form: DiaryForm, saved: DiaryForm): Partial<Omit<DiaryForm, 'date'>> =>
  Object.fromEntries(
    changedFields(form, saved)
      .filter((field) => field !== 'date')
      .map((field) => [field, form[field]]),
  )

/**
 * Applies unsaved changes to the current version of the diary. If the text or the photos were also changed elsewhere,
 * both changes are merged. If another field was also changed elsewhere, that change wins.
 */
export function restoreUnsaved(now: DiaryForm, draft: DiaryForm, draftBase: DiaryForm): DiaryForm {
  const restored = { ...now }
  for (const field of changedFields(draft, draftBase)) {
    if (isSame(field, now, draftBase)) Object.assign(restored, { [field]: draft[field] })
    else if (field === 'content') restored.content = mergeTexts(draftBase.content, now.content, draft.content)
    else if (field === 'images') {
      const isIn = (images: readonly DiaryFormPhoto[], { id }: DiaryFormPhoto) => images.some((each) => each.id === id)
      const wasTakenOut = (photo: DiaryFormPhoto) => isIn(draftBase.images, photo) && !isIn(draft.images, photo)
      const added = draft.images.filter((photo) => !isIn(draftBase.images, photo) && !isIn(now.images, photo))
      restored.images = [...now.images.filter((photo) => !wasTakenOut(photo)), ...added]
    }
  }
  return restored
}

/**
 * After a diary was created, returns the version that counts as saved. Usually this is the version that was sent. If the
 * server returns another text, an earlier request had already created the diary, and it was edited since. Then nothing
 * counts as saved (`blank`), so that the user's text is added to the text of the server.
 */
export const baseOfSent = ({ content }: DiaryEntry, sent: DiaryForm, blank: DiaryForm): DiaryForm =>
  content === sent.content ? sent : blank

/** Leaves out photos of jottings that are still being sent, because these photos have no id yet. */
const photoIds = ({ images }: DiaryForm): string[] => images.map(({ id }) => id).filter(Boolean)

export const newDiary = (form: DiaryForm, clientId: string): DiaryInput => ({
  clientId,
  content: form.content,
  mood: form.mood,
  location: sanitizeLocationText(form.location),
  tags: form.tags,
  imageIds: photoIds(form),
  images: form.images,
  date: form.date,
  time: form.time.trim() || formatClockTime(new Date()),
})

/** Returns only the fields that were changed here, because another device may have changed the others. */
export function patchOf(form: DiaryForm, saved: DiaryForm): DiaryPatch {
  const fields = changedFields(form, saved)
  const { images: _, ...values } = { ...form, location: sanitizeLocationText(form.location), time: form.time.trim() }
  const own = Object.entries(values).filter(([field]) => fields.includes(field as Field))
  // The mood, the date and the time can't be emptied, so an empty value is not sent for them.
  const given = own.filter(([field, value]) => value !== '' || field === 'content' || field === 'location')
  return {
    ...Object.fromEntries(given),
    ...(fields.includes('images') && { imageIds: photoIds(form), images: form.images }),
  }
}
