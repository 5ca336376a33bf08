/** What an agent wants to know before it goes on. Tasks and projects ask in the same way. */
export interface JobQuestion {
  id: string
  /** A short title. */
  header?: string
  question: string
  /** None: the answer is a text. */
  options?: JobQuestionOption[]
  multi_select?: boolean
}

export interface JobQuestionOption {
  /** Also what is sent back. */
  label: string
  description?: string
}

export interface PendingQuestion {
  requestId: string
  questions: JobQuestion[]
}

export interface JobQuestionAnswer {
  id: string
  /** Labels of options. */
  selected: string[]
  custom?: string
}
