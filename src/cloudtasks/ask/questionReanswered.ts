const REANSWERED = 'remote-job-question-reanswered'

interface Reanswered {
  jobId: string
  requestId: string
  /** The round that goes on with the answers; may be empty. */
  newJobId: string
}

/** Questions of a task were answered from its card, after it had stopped waiting. */
export const dispatchQuestionReanswered = (detail: Reanswered): void =>
  void window.dispatchEvent(new CustomEvent(REANSWERED, { detail }))

export function onQuestionReanswered(handler: (detail: Reanswered) => void): () => void {
  const listener = (event: Event) => handler((event as CustomEvent<Reanswered>).detail)
  window.addEventListener(REANSWERED, listener)
  return () => window.removeEventListener(REANSWERED, listener)
}
