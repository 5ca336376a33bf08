const REANSWERED = 'remote-job-question-reanswered'

interface Reanswered {
  jobId: string
  requestId: string
  /** The job that continues the task with the answers. Empty if the server didn't name it. */
  newJobId: string
}

/** Announces that a task's questions were answered from their card in the chat, after the task had stopped waiting. */
export const dispatchQuestionReanswered = (detail: Reanswered): void =>
  void window.dispatchEvent(new CustomEvent(REANSWERED, { detail }))

export function onQuestionReanswered(handler: (detail: Reanswered) => void): () => void {
  const listener = (event: Event) => handler((event as CustomEvent<Reanswered>).detail)
  window.addEventListener(REANSWERED, listener)
  return () => window.removeEventListener(REANSWERED, listener)
}
