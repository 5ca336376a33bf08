import { formatClockTime } from '@/core/text/dateTexts'
import { mergeTexts } from '@/core/text/mergeTexts'
import type { DiaryEntry, DiaryInput, DiaryPatch } from '@/services/DiariesApi'
import { diaryDay } from '../cards/diaryDay'
import { sanitizeLocationText } from '../places/placeTexts'
import type { DiaryPhoto } from '../reading/diaryPhotos'

export interface DiaryFormPhoto extends DiaryPhoto {
  /** The jotting that brought it. */
  noteId?: string
}

/** What one writes of a day. */
export interface DiaryForm {
  content: string
  mood: string
  location: string
  tags: string[]
  /** YYYY-MM-DD */
  date: string
  /** HH:mm, or nothing. */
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

/** The same for the screens that show the diary. Its day has another form there. */
export const shownChanges = (form: DiaryForm, saved: DiaryForm): Partial<Omit<DiaryForm, 'date'>> =>
  Object.fromEntries(
    changedFields(form, saved)
      .filter((field) => field !== 'date')
      .map((field) => [field, form[field]]),
  )

/**
 * The diary as it is now, with what had not been saved. Its text holds the changes of both; of any other field that was
 * changed elsewhere meanwhile, the newer version stands.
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
 * A diary was sent before without an answer, and stands there now. What was changed since counts from the version that was
 * sent; where other words stand there, all of these are added to them.
 */
export const baseOfSent = ({ content }: DiaryEntry, sent: DiaryForm, blank: DiaryForm): DiaryForm =>
  content === sent.content ? sent : blank

/** Photos of jottings that are still on their way have no id yet. */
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

/** Only what was changed here: another device may have changed the rest. */
export function patchOf(form: DiaryForm, saved: DiaryForm): DiaryPatch {
  const fields = changedFields(form, saved)
  const { images: _, ...values } = { ...form, location: sanitizeLocationText(form.location), time: form.time.trim() }
  const own = Object.entries(values).filter(([field]) => fields.includes(field as Field))
  // A day or mood that was emptied is none to save.
  const given = own.filter(([field, value]) => value !== '' || field === 'content' || field === 'location')
  return {
    ...Object.fromEntries(given),
    ...(fields.includes('images') && { imageIds: photoIds(form), images: form.images }),
  }
}
