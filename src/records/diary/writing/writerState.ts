import { formatClockTime } from '@/core/text/dateTexts'
import type { Jotting } from '../jottings/list/jotting'
import { emptyForm, type DiaryForm } from './diaryForm'

export interface DiaryWriterState {
  phase: 'loading' | 'ready' | 'failed'
  form: DiaryForm
  /** The form as it was last loaded or saved. */
  saved: DiaryForm
  /** Empty while the diary has never been saved. */
  diaryId: string
  view: 'diary' | 'notes'
  saveStatus: 'idle' | 'saving' | 'saved' | 'error'
  /** From a failed save until one that works. */
  hasSyncError: boolean
  isOrganising: boolean
  /** Photos on their way. */
  uploading: number
  /** The day's jottings as they were when the page opened. */
  notes: Jotting[]
  /** Some were jotted down by now, here or before. */
  hasNotes: boolean
}

export interface DiaryWriterOptions {
  userId: string
  /** YYYY-MM-DD: the day of a new diary. */
  date: string
  /** The diary to edit. */
  editId?: string
  view: DiaryWriterState['view']
  /** Diaries that have been given another day, which the server may not know yet. */
  movedIds?: readonly string[]
  /** The jottings were asked for, so they are shown even if there are none yet. */
  startsWithNotes?: boolean
}

/** Before anything is known of the diary. */
export function newState({ date, editId = '', view }: DiaryWriterOptions): DiaryWriterState {
  const form = emptyForm(date, formatClockTime(new Date()))
  return {
    phase: 'loading',
    form,
    saved: form,
    diaryId: editId,
    view: editId ? 'diary' : view,
    saveStatus: 'idle',
    hasSyncError: false,
    isOrganising: false,
    uploading: 0,
    notes: [],
    hasNotes: false,
  }
}
