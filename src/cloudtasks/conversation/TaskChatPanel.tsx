import { useMemo } from 'react'
import { useStore } from 'zustand'
import { RemoteJobProposalCard } from '@/chat/cards/genui/approval/RemoteJobProposalCard'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import type { ChatMessage } from '@/chat/engine/types'
import type { RemoteJobThread } from '@/services/RemoteJobsApi'
import { ConfirmedAnswersCard } from '../ask/ConfirmedAnswersCard'
import { JobPendingQuestionCard } from '../ask/JobPendingQuestionCard'
import type { JobQuestionState } from '../ask/useJobQuestion'
import { useRemoteJobProposals } from '../ask/useRemoteJobProposals'
import { PendingMessages } from '../queue/PendingMessages'
import { JobEgressBar } from '../rounds/JobEgressBar'
import { JobRoundFeed } from '../rounds/JobRoundFeed'
import { buildActivityFeeds } from '../rounds/placeRounds'
import { RemoteJobRunningBubble } from '../rounds/RemoteJobRunningBubble'
import { MessagesFailedNotice } from '../thread/MessagesFailedNotice'
import { TaskChatView } from '../thread/TaskChatView'
import { turnQueueOf } from '../thread/turnQueueOf'
import { useTurnSender } from '../thread/useTurnSender'
import { StatusCard } from './StatusCard'
import { taskSession, type TaskFeed } from './TaskFeed'
import { conversationOf, withBrief } from './taskMessages'
import { describeTaskState } from './taskState'
import { useQuickTaskRun } from './useQuickTaskRun'
import type { TaskActions } from './useTaskActions'
import { useTaskConversation } from './useTaskConversation'

const NO_MESSAGES: readonly ChatMessage[] = []

interface TaskChatPanelProps {
  jobId: string
  feed: TaskFeed
  thread: RemoteJobThread
  actions: TaskActions
  question: JobQuestionState
}

/** The messages and rounds of a task, with the composer. */
export function TaskChatPanel({ jobId, feed, thread, actions, question }: TaskChatPanelProps) {
  const { messages = NO_MESSAGES, isFresh, isCut, lacksMessages } = useStore(feed.store)
  const { root, latest, jobs } = thread
  const state = describeTaskState(thread)
  const turns = turnQueueOf(chatScopeKey({ sessionId: taskSession(root.id) }))
  const proposals = useRemoteJobProposals({
    jobId: latest.id,
    isActive: state.isActive,
    onConfirmed: feed.refresh,
  })

  const said = useMemo(() => conversationOf(thread, messages), [thread, messages])
  const feeds = useMemo(() => buildActivityFeeds(jobs ?? [latest], said, { isCut }), [jobs, latest, said, isCut])
  const shown = useMemo(() => (isCut ? said : withBrief(thread, said)), [isCut, thread, said])
  const { conversation, sendRequirement, deliver, isAnswering } = useTaskConversation({
    jobId,
    feed,
    turns,
    thread,
    messages: shown,
    stop: actions.cancel,
    isStopping: actions.isBusy,
  })
  useTurnSender(turns, {
    deliver,
    latest: isFresh ? latest : undefined,
    untilReturn: () => (feed.isGone ? undefined : state.isActive ? '回到这里才会发出' : '回到这里可立即发送'),
  })
  useQuickTaskRun({ thread, isFresh, run: sendRequirement })

  const feedAt = (place: 'before' | 'after') => (message: ChatMessage) => {
    const rounds = feeds[place][message.id]
    return rounds && <JobRoundFeed jobs={rounds} />
  }
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <JobEgressBar egress={latest.egress} />
      <TaskChatView
        conversation={conversation}
        isCompanionAway={state.statusBar !== undefined}
        placeholder={state.placeholder}
        emptyMessage="还没有消息，直接说说你想让管家做什么"
        renderBeforeMessage={feedAt('before')}
        renderAfterMessage={feedAt('after')}
        renderTail={
          <>
            {lacksMessages && <MessagesFailedNotice onRetry={() => void feed.refresh()} />}
            <JobRoundFeed jobs={feeds.tail} />
            <RemoteJobProposalCard {...proposals} />
            {question.isWaiting && (
              <JobPendingQuestionCard
                count={question.questions.length}
                error={question.error}
                isSubmitting={question.isSubmitting}
                onOpen={question.open}
              />
            )}
            {question.confirmed && <ConfirmedAnswersCard confirmed={question.confirmed} isRunning={state.isActive} />}
          </>
        }
        aboveInput={
          <>
            {state.isRunnable && <RemoteJobRunningBubble job={latest} />}
            <PendingMessages turns={turns} hint={state.isActive ? '本轮结束后自动发出' : '任务已结束，可立即发送'} />
            <StatusCard thread={thread} actions={actions} isAnswering={isAnswering} onOpenQuestion={question.open} />
          </>
        }
      />
    </div>
  )
}
