import { useMemo } from 'react'
import { useStore } from 'zustand'
import { RemoteJobProposalCard } from '@/chat/cards/genui/approval/RemoteJobProposalCard'
import type { ChatMessage } from '@/chat/engine/types'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import type { ProjectConversationDetail } from '@/services/projectTurns'
import { useBusy } from '@/ui/form/useBusy'
import { JobPendingQuestionCard } from '../../ask/JobPendingQuestionCard'
import type { JobQuestionState } from '../../ask/useJobQuestion'
import { useRemoteJobProposals } from '../../ask/useRemoteJobProposals'
import { PendingMessages } from '../../queue/PendingMessages'
import { MessagesFailedNotice } from '../../thread/MessagesFailedNotice'
import { TaskChatView } from '../../thread/TaskChatView'
import { isTurnActive, pickCurrentTurn } from '../turnTexts'
import { useProjectsEnvironment } from '../useProjects'
import { placeTurns } from './placeTurns'
import type { ProjectFeed } from './ProjectFeed'
import { ProjectPending } from './ProjectPending'
import { TurnFeed } from './TurnFeed'
import { TurnStatus } from './TurnStatus'
import { useProjectConversation } from './useProjectConversation'
import { useProjectTurns } from './useProjectTurns'
import { useRevealedMessages } from './useRevealedMessages'

const NO_MESSAGES: readonly ChatMessage[] = []

interface ProjectChatPanelProps {
  id: string
  feed: ProjectFeed
  detail: ProjectConversationDetail
  question: JobQuestionState
}

/** The messages and turns of a project's conversation, with the composer. */
export function ProjectChatPanel({ id, feed, detail, question }: ProjectChatPanelProps) {
  const { messages = NO_MESSAGES, isFresh, isComplete, lacksMessages } = useStore(feed.store)
  const { turns, steeringReceipts } = detail
  const current = pickCurrentTurn(turns)
  const isActive = isTurnActive(current?.status)
  const environment = useProjectsEnvironment({ active: isActive })
  const waiting = useProjectTurns(feed, isFresh ? current : null)
  const proposals = useRemoteJobProposals({ jobId: id, isActive, onConfirmed: feed.refresh })

  const stopping = useBusy()
  const stop = async () => {
    if (current) await ProjectConversationApi.cancelTurn(current.id)
    await feed.refresh()
  }
  const shown = useRevealedMessages(messages, isComplete)
  const { conversation, unsent } = useProjectConversation({
    feed,
    turns: waiting,
    messages: shown,
    work: isActive
      ? { stop: () => void stopping.run(stop, '停止失败，请稍后重试'), isStopping: stopping.isBusy }
      : null,
  })
  const places = useMemo(() => placeTurns(turns, messages), [turns, messages])
  const isCloudPcOn = environment?.online
  const tail = (
    <>
      {lacksMessages && <MessagesFailedNotice onRetry={() => void feed.refresh()} />}
      {places.tail && <TurnFeed turn={places.tail} />}
      <RemoteJobProposalCard {...proposals} />
    </>
  )
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      <TaskChatView
        conversation={conversation}
        isCompanionAway={question.isWaiting}
        placeholder={
          question.isWaiting
            ? '请先回答弹窗里的问题'
            : isActive
              ? current?.status === 'queued' && !isCloudPcOn
                ? '准备中，发送后排队'
                : '执行中，发送后排队'
              : messages.length
                ? '说说下一步需求'
                : '描述要在这个项目做的事'
        }
        emptyMessage="还没有消息，描述要在这个项目里完成的事"
        renderBeforeMessage={(message) => {
          const turn = places.before[message.id]
          return turn && <TurnFeed turn={turn} />
        }}
        emptySlot={lacksMessages ? tail : undefined}
        renderTail={tail}
        aboveInput={
          <>
            <div
              data-surface="raised"
              className="w-fit max-w-full divide-y divide-border rounded-panel px-3.5 empty:hidden"
            >
              {isActive && current && <TurnStatus turn={current} isCloudPcOn={isCloudPcOn} />}
              <ProjectPending turns={waiting} feed={feed} receipts={steeringReceipts} isTurnActive={isActive} />
            </div>
            <PendingMessages turns={unsent} hint="可立即发送" />
            {question.isWaiting && (
              <JobPendingQuestionCard
                count={question.questions.length}
                error={question.error}
                isSubmitting={question.isSubmitting}
                onOpen={question.open}
              />
            )}
          </>
        }
      />
    </div>
  )
}
