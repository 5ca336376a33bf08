/** Turns an agent's questions into drafts for the user's answers, and these drafts into the answers that are sent. */
import type { JobQuestion, JobQuestionAnswer, JobQuestionOption } from '@/services/jobQuestions'

/** The user's unsent answer to one question. */
export interface QuestionAnswerDraft {
  /** The labels of the chosen options, exactly as the agent wrote them, including a "（推荐）". */
  selected: readonly string[]
  custom: string
  /** Whether "其他" is chosen. When it is deselected, `custom` keeps the text. */
  other: boolean
}
export type QuestionDrafts = Readonly<Partial<Record<string, QuestionAnswerDraft>>>

/** Unsent answers are stored as a chat draft with this key, so that they survive leaving or reloading the page. */
export const questionDraftKey = (requestId = ''): string => `task-question:${requestId}`

export interface QuestionAnswerSummary {
  id: string
  title: string
  value: string
}

export const MAX_CUSTOM_ANSWER_LENGTH = 300
const EMPTY_QUESTION_ANSWER_DRAFT: QuestionAnswerDraft = { selected: [], custom: '', other: false }

const RECOMMENDED_MARK = /[(（]\s*(?:推荐|recommended)\s*[)）]\s*$/i

export const isRecommendedOption = (label: string): boolean => RECOMMENDED_MARK.test(label)
/** Removes a "（推荐）" at the end. A label that consists of nothing else is kept. */
export const stripRecommendedMark = (label: string): string =>
  label.replace(RECOMMENDED_MARK, '').trim() || label.trim()

export const defaultQuestionOption = ({ options = [] }: JobQuestion): JobQuestionOption | undefined =>
  options.find(({ label }) => isRecommendedOption(label)) ?? options[0]

export const isFreeText = ({ options }: JobQuestion): boolean => !options?.length
export const titleOfQuestion = ({ header, question }: JobQuestion): string => header?.trim() || question

export function questionAnswerHint(question: JobQuestion): string {
  if (isFreeText(question)) return '自由输入 · 选填'
  return question.multi_select ? '多选 · 至少 1 项' : '单选'
}

function initialDraft(question: JobQuestion): QuestionAnswerDraft {
  const preferred = defaultQuestionOption(question)
  if (!preferred) return EMPTY_QUESTION_ANSWER_DRAFT
  const recommended = question.options!.map(({ label }) => label).filter(isRecommendedOption)
  const selected = question.multi_select && recommended.length ? recommended : [preferred.label]
  return { ...EMPTY_QUESTION_ANSWER_DRAFT, selected }
}

/** Preselects the options that the agent recommends, or the first one if it recommends none. */
export const initialQuestionDrafts = (questions: readonly JobQuestion[]): QuestionDrafts =>
  Object.fromEntries(questions.map((question) => [question.id, initialDraft(question)]))

export const draftOf = (drafts: QuestionDrafts, { id }: JobQuestion): QuestionAnswerDraft =>
  drafts[id] ?? EMPTY_QUESTION_ANSWER_DRAFT

export function chooseOption(question: JobQuestion, draft: QuestionAnswerDraft, label: string): QuestionAnswerDraft {
  if (!question.multi_select) return { ...draft, selected: [label], other: false }
  const { selected } = draft
  const isChosen = selected.includes(label)
  return { ...draft, selected: isChosen ? selected.filter((each) => each !== label) : [...selected, label] }
}

/** In a single-choice question, choosing "其他" deselects the option chosen before. */
export const chooseOther = (
  question: JobQuestion,
  draft: QuestionAnswerDraft,
  other: boolean,
): QuestionAnswerDraft => ({
  ...draft,
  other,
  selected: other && !question.multi_select ? [] : draft.selected,
})

export const writeCustom = (draft: QuestionAnswerDraft, text: string): QuestionAnswerDraft => ({
  ...draft,
  custom: text.slice(0, MAX_CUSTOM_ANSWER_LENGTH),
})

export function isQuestionAnswerMissing(question: JobQuestion, { selected, custom, other }: QuestionAnswerDraft) {
  if (isFreeText(question)) return false
  if (other) return !custom.trim()
  return question.multi_select ? !selected.length : selected.length !== 1
}

export const countMissingAnswers = (questions: readonly JobQuestion[], drafts: QuestionDrafts): number =>
  questions.filter((question) => isQuestionAnswerMissing(question, draftOf(drafts, question))).length

export const buildQuestionAnswers = (questions: readonly JobQuestion[], drafts: QuestionDrafts): JobQuestionAnswer[] =>
  questions.map((question) => {
    const { selected, custom, other } = draftOf(drafts, question)
    const takesText = isFreeText(question) || other
    const text = takesText ? custom.trim() : ''
    const isAloneWithText = takesText && !question.multi_select
    return { id: question.id, selected: isAloneWithText ? [] : [...selected], ...(text && { custom: text }) }
  })

export const summarizeQuestionAnswers = (
  questions: readonly JobQuestion[],
  answers: readonly JobQuestionAnswer[],
): QuestionAnswerSummary[] =>
  questions.map((question) => {
    const { selected = [], custom = '' } = answers.find(({ id }) => id === question.id) ?? {}
    const labels = selected.map(stripRecommendedMark).filter(Boolean)
    const text = custom.trim()
    const parts = text ? [...labels, selected.length ? `其他：${text}` : text] : labels
    return { id: question.id, title: titleOfQuestion(question), value: parts.join('、') || '已跳过' }
  })
