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
  /** True from a failed save until one succeeds. */
  hasSyncError: boolean
  isOrganising: boolean
  /** The number of photos that are being uploaded. */
  uploading: number
  /** The day's jottings as they were when the page opened. */
  notes: Jotting[]
  /** Whether the day has jottings, including those written since the page was opened. */
  hasNotes: boolean
}

export interface DiaryWriterOptions {
  userId: string
  /** YYYY-MM-DD: the day of a new diary. */
  date: string
  /** The diary to edit. */
  editId?: string
  view: DiaryWriterState['view']
  /**
   * Ids of diaries that were moved from `date` to another day. The server may still list them under `date`, so they are
   * ignored.
   */
  movedIds?: readonly string[]
  /** The page was opened to write jottings, so it begins with their view even if the day has none yet. */
  startsWithNotes?: boolean
}

/** The state before the diary is loaded. */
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
