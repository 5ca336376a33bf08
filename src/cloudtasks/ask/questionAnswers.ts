/** From the questions of an agent to the answers that it gets. */
import type { JobQuestion, JobQuestionAnswer, JobQuestionOption } from '@/services/jobQuestions'

/** An answer that is being given. */
export interface QuestionAnswerDraft {
  /** Labels, as the agent wrote them. */
  selected: readonly string[]
  custom: string
  /** "其他" is chosen. Its text stays in the draft when it no longer is. */
  other: boolean
}
export type QuestionDrafts = Readonly<Partial<Record<string, QuestionAnswerDraft>>>

export interface QuestionAnswerSummary {
  id: string
  title: string
  value: string
}

export const LONGEST_CUSTOM_ANSWER = 300
const EMPTY_QUESTION_ANSWER_DRAFT: QuestionAnswerDraft = { selected: [], custom: '', other: false }

const RECOMMENDED_MARK = /[(（]\s*(?:推荐|recommended)\s*[)）]\s*$/i

export const isRecommendedOption = (label: string): boolean => RECOMMENDED_MARK.test(label)
/** A label that is only the mark stays. */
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

/** The agent's recommendations are chosen beforehand. */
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

/** Beside one single answer there is no other. */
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
  custom: text.slice(0, LONGEST_CUSTOM_ANSWER),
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
