import { useEffect } from 'react'
import { useSearchParams } from 'wouter'
import { ChatMessageList } from '@/chat/screen/messages/ChatMessageList'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { markJobSeen } from '@/services/markJobSeen'
import { ActiveJobStatuses, JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { ChatMessagesSkeleton } from '@/ui/page/ChatPageSkeleton'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { useTaskChat } from './useTaskChat'
import '@/chat/screen/chat.css'

const goBack = () => navigateBack(appRouter, { fallback: '/goals' })

/** One cloud task: where it stands, and what the assistant says of it. */
export function RemoteJobChatPage() {
  const [query] = useSearchParams()
  const { task, messages, isLoading, reload } = useTaskChat(query.get('id') ?? '')
  const title = task?.title || '任务对话'
  const seenId = task?.taskId
  const endedAt = task?.completedAt
  // Looked at when it is opened, and once more when it ends on view.
  useEffect(() => {
    if (seenId) void markJobSeen(seenId)
  }, [seenId, endedAt])
  const isActive = !!task && ActiveJobStatuses.includes(task.status)
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader sticky title={title} onBack={goBack} />
          <DesktopPageHeader sticky title={title} onBack={goBack} />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="flex flex-col gap-4 pt-3 pb-8">
        {isLoading ? (
          <ChatMessagesSkeleton />
        ) : !task ? (
          <LoadFailed onRetry={reload} />
        ) : (
          <>
            <p role="status" className="flex min-h-8 items-center gap-2.5 text-sm text-muted-foreground">
              {isActive && <Spinner className="size-4 text-primary" label={JOB_STATUS_LABELS[task.status]} />}
              {[JOB_STATUS_LABELS[task.status], task.error || task.currentStep].filter(Boolean).join(' · ')}
            </p>
            {messages.length > 0 && <ChatMessageList messages={messages} />}
          </>
        )}
      </PageContainer>
    </PageLayout>
  )
}
