/*
 * Maps dataset ids to the places where their fields appear, as a table of short calls that is read
 * through one lookup. Each row gives its field ids as space-separated text, which is split into
 * lists once, when the module loads. The lookup builds nothing and returns the shared table entry
 * itself, so a caller that changed it would change it for everyone. Without a row that fits both
 * the id and the skin, the caller gets undefined.
 */
import type { WorkspaceSkin } from '../spec/specKinds'

/** Says where each field of a template's records is shown. The strings are field ids. */
export interface SectionLayout {
  /**
   * Compared in the lookup, so a row is found only for workspaces of this kind.
   */
  skin: WorkspaceSkin
  /**
   * A single field id that is stored unsplit, unlike the three lists below.
   */
  mark: string
  /**
   * Can be empty, as for `classes`. The ids keep the order in which the row names them.
   */
  measures: string[]
  lines: string[]
  meta: string[]
}

/**
 * Splitting '' gives [''], and the filter turns that into an empty list. 'due_on' gives one id,
 * 'owner due_on' gives two.
 */
const idsOf = (text: string): string[] => text.split(' ').filter(Boolean)

/**
 * The last four arguments are all strings, so the compiler does not notice if two are swapped. The
 * `classes` row becomes mark 'time_slot', no measures, lines ['note'] and meta ['class_name',
 * 'scheduled_on', 'room'].
 */
const layout = (skin: WorkspaceSkin, mark: string, measures: string, lines: string, meta: string): SectionLayout => ({
  skin,
  mark,
  measures: idsOf(measures),
  lines: idsOf(lines),
  meta: idsOf(meta),
})

/** The arguments are: skin, mark, measures, lines, meta. */
const SECTION_LAYOUTS: Partial<Record<string, SectionLayout>> = {
  classes: layout('teacher', 'time_slot', '', 'note', 'class_name scheduled_on room'),
  lessons: layout('teacher', 'class_name', '', 'objective activity', 'scheduled_on materials'),
  homework: layout('teacher', 'class_name', 'submitted graded expected', 'note', 'due_on'),
  teaching_review: layout('teacher', 'class_name', '', 'observation note', 'review_on evidence'),
  plan: layout('study', 'subject', 'minutes', 'note', 'scheduled_on'),
  progress: layout('study', 'subject', 'coverage', 'note', 'review_on'),
  mistakes: layout('study', 'subject', '', 'cause note', 'source review_on'),
  mock_exams: layout('study', 'subject', 'score minutes', 'weakness note', 'exam_on'),
  requirements: layout('product', 'priority', '', 'problem success', 'owner'),
  iteration: layout('product', 'release', '', 'acceptance note', 'owner due_on'),
  feedback: layout('product', 'channel', '', 'scenario impact', 'received_on'),
  release_review: layout('product', 'release', '', 'observed decision', 'review_on'),
  development: layout('developer', 'area', '', 'branch acceptance', 'due_on'),
  bugs: layout('developer', 'severity', '', 'expected actual', 'environment'),
  notes: layout('developer', 'area', '', 'decision follow_up', 'source'),
  release_checks: layout('developer', 'release', '', 'verification rollback', 'environment checked_on'),
  baby_feed: layout('baby', 'occurred_at', 'amount minutes left right', 'food reaction note', 'baby kind'),
  baby_pump: layout('baby', 'occurred_at', 'amount left right minutes', 'note', 'baby'),
  baby_sleep: layout('baby', 'occurred_at', 'minutes', 'note', 'baby'),
  baby_diaper: layout('baby', 'occurred_at', '', 'rash note', 'baby'),
  baby_routine: layout('baby', 'occurred_at', 'minutes', 'note', 'baby'),
  baby_growth: layout('baby', 'occurred_at', 'weight height head', 'note', 'baby'),
  baby_milestone: layout('baby', 'occurred_at', '', 'note', 'baby'),
  baby_health: layout('baby', 'occurred_at', 'temperature', 'observed_amount note', 'baby kind'),
  baby_mom: layout('baby', 'occurred_at', 'minutes water', 'mood note', ''),
  clients: layout('opc', 'status', 'value', 'next_step note', 'source next_on'),
  content: layout('opc', 'channel', 'views', 'note', 'published_on'),
  revenue: layout('opc', 'kind', 'amount', 'client note', 'paid_on'),
  action: layout('opc', 'date', 'amount', 'note', ''),
  focus: layout('opc', 'occurred_at', 'minutes', 'note', ''),
  review: layout('opc', 'week_of', '', 'keep drop next_step', 'note'),
}

/** Checks the skin too, because another workspace may use the same dataset id for something else. */
export function sectionLayoutFor(datasetId: string, skin?: WorkspaceSkin): SectionLayout | undefined {
  // Each row has a skin, so leaving out the argument matches none of them. `plan` is found with
  // 'study', but not with 'teacher'.
  const found = SECTION_LAYOUTS[datasetId]
  return found?.skin === skin ? found : undefined
}
