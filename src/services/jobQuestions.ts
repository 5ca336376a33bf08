/** A question that an agent asks before it continues. Tasks and projects use the same format. */
export interface JobQuestion {
  id: string
  /** A short title. */
  header?: string
  question: string
  /** Without options, the user answers with a text. */
  options?: JobQuestionOption[]
  multi_select?: boolean
}

export interface JobQuestionOption {
  /** The text of the option. It is also sent back as the answer. */
  label: string
  description?: string
}

export interface PendingQuestion {
  requestId: string
  questions: JobQuestion[]
}

export interface JobQuestionAnswer {
  id: string
  /** The labels of the selected options. */
  selected: string[]
  custom?: string
}
