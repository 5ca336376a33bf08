import { useStore } from 'zustand'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { usePageActivity } from '@/core/activity/PageActivity'
import { RemoteJobsApi, type RemoteJobThread } from '@/services/RemoteJobsApi'
import { useJobQuestion, type JobQuestionState } from '../ask/useJobQuestion'
import { turnQueueOf } from '../thread/turnQueueOf'
import { taskSession, type TaskFeed } from './TaskFeed'

/** The questions that a task has asked the user. The task waits for the answers. */
export function useTaskQuestion(
  jobId: string,
  feed: TaskFeed,
  { root, pendingQuestion }: RemoteJobThread,
): JobQuestionState {
  const isFresh = useStore(feed.store, (state) => state.isFresh)
  const { pageActive } = usePageActivity()
  const composerKey = chatScopeKey({ sessionId: taskSession(root.id) })
  /** Sends a recording again that was refused while the task was waiting for answers. */
  const sendRefused = () => {
    const turns = turnQueueOf(composerKey)
    const isAnswered = feed.store.getState().thread?.latest.status !== 'waiting_question'
    if (isAnswered && turns.store.getState().error) turns.retry()
  }
  return useJobQuestion({
    pendingQuestion,
    isEnabled: isFresh && pageActive,
    answer: (requestId, answers) => RemoteJobsApi.answerQuestion(jobId, requestId, answers),
    onAnswered: () => void feed.refresh().then(sendRefused),
    composerKey,
  })
}
