import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'

export interface AssessmentQuestion {
  id: string
  text: string
  options: { value: number; label: string }[]
}

export interface AssessmentResult {
  score: number
  severity: string
  recommendation: string
}

/** The chosen values, by question id. */
export type AssessmentAnswers = Readonly<Record<string, number>>

/** `type` comes from the address, so it has to be escaped. */
const pathOf = (type: string): string => `/psychological/assessment/${pathSegment(type)}`

export const fetchAssessmentQuestions = async (type: string): Promise<AssessmentQuestion[]> =>
  apiClient.get(pathOf(type))

export const submitAssessment = async (type: string, answers: AssessmentAnswers): Promise<AssessmentResult> =>
  sets.post(pathOf(type), { answers })
