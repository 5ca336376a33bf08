import { FolderTree, MessageCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSearchParams } from 'wouter'
import { useStore } from 'zustand'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { usePageActivity } from '@/core/activity/PageActivity'
import { usePolling } from '@/core/activity/usePolling'
import { useRefreshOnFocus } from '@/core/activity/useRefreshOnFocus'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { messageOf } from '@/core/text/messageOf'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { PageVisitMarker } from '@/shell/navigation/PageVisitMarker'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { SegmentTabs } from '@/ui/page/SegmentTabs'
import { QuestionSheet } from '../../ask/QuestionSheet'
import { useJobQuestion } from '../../ask/useJobQuestion'
import { TaskPanelTrack } from '../../thread/TaskPanelTrack'
import { ThreadStates } from '../../thread/ThreadStates'
import { ProjectFiles } from '../files/ProjectFiles'
import { PROJECTS_HREF } from '../projectLinks'
import { conversationTitle, isTurnActive, pickCurrentTurn } from '../turnTexts'
import { ProjectChatPanel } from './ProjectChatPanel'
import { ProjectFeed, projectSession } from './ProjectFeed'

const ACTIVE_POLL_MS = 2_000
const RETRY_MS = 5_000

const PANELS = [
  { id: 'chat', label: '对话', icon: MessageCircle },
  { id: 'files', label: '项目文件', icon: FolderTree },
] as const

const goBack = () => navigateBack(appRouter, { fallback: PROJECTS_HREF })

/** One conversation of a project, with the project's files beside it. */
export function ProjectConversationPage() {
  const [query] = useSearchParams()
  const id = query.get('id') ?? ''
  return id ? <Page key={id} id={id} /> : <p className="grid h-dvh place-content-center">缺少项目会话 id</p>
}

function Page({ id }: { id: string }) {
  const [feed] = useState(() => new ProjectFeed(id))
  const { thread: detail, failure, isFresh, isComplete, isGone } = useStore(feed.store)
  const [panel, setPanel] = useState(0)
  const isOnline = useOnlineStatus()
  const current = pickCurrentTurn(detail?.turns)
  const isActive = isTurnActive(current?.status)
  useEffect(() => {
    void feed.open()
    return feed.close
  }, [feed])
  // The conversation may have continued on another device.
  useRefreshOnFocus({ active: !isGone, onRefresh: feed.refresh })
  // `refresh` loads the turns before the messages, so the poll that sees the end of a turn also gets its last messages.
  usePolling({
    enabled: isActive || (!isComplete && !isGone),
    intervalMs: isActive ? ACTIVE_POLL_MS : RETRY_MS,
    pollImmediately: false,
    onPoll: feed.refresh,
  })
  const { pageActive } = usePageActivity()
  const question = useJobQuestion({
    pendingQuestion: detail?.pendingQuestion,
    isEnabled: isFresh && pageActive,
    answer: async (requestId, answers) => current && ProjectConversationApi.answerQuestion(current, requestId, answers),
    onAnswered: () => void feed.refresh(),
    composerKey: chatScopeKey({ sessionId: projectSession(id) }),
    what: '本轮',
  })

  const title = conversationTitle(detail?.conversation.title, current)
  const showsFiles = panel === 1
  return (
    <PageLayout
      fullHeight
      contentClassName="overflow-hidden"
      header={
        <>
          <MobilePageHeader
            sticky
            title={title}
            titleLayout="flow"
            onBack={goBack}
            rightContent={
              <HeaderIconButton
                ariaLabel={showsFiles ? '返回对话' : '查看项目文件'}
                onClick={() => setPanel(showsFiles ? 0 : 1)}
                className={showsFiles ? 'bg-primary-soft text-primary' : undefined}
              >
                {showsFiles ? <MessageCircle /> : <FolderTree />}
              </HeaderIconButton>
            }
          />
          <DesktopPageHeader
            sticky
            titleAlign="start"
            title={title}
            subtitle={current ? `${JOB_STATUS_LABELS[current.status]} · 第 ${current.round} 轮` : detail && '空闲'}
            onBack={goBack}
            secondRow={
              <SegmentTabs
                items={PANELS}
                activeId={PANELS[panel]!.id}
                onChange={(shown) => setPanel(shown === 'files' ? 1 : 0)}
                ariaLabel="项目会话页面板"
                className="justify-center"
              />
            }
          />
        </>
      }
    >
      <PageVisitMarker pageKey={showsFiles ? '/project-conversation:files' : '/project-conversation'} />
      {!isOnline && detail && (
        <PageContainer maxWidth="desktop" className="py-2">
          <CachedContentNotice />
        </PageContainer>
      )}
      <TaskPanelTrack
        panel={panel}
        onPanelChange={setPanel}
        panels={[
          detail ? (
            <ProjectChatPanel key="chat" id={id} feed={feed} detail={detail} question={question} />
          ) : (
            <ThreadStates
              key="states"
              feed={feed}
              icon={VelmorineProject}
              gone="这个项目会话已经不在了"
              failed={messageOf(failure, '项目会话加载失败')}
              offline="联网后打开过此会话，断网也能查看"
            />
          ),
          detail && (
            <ProjectFiles
              key={detail.conversation.projectId}
              projectId={detail.conversation.projectId}
              isShown={showsFiles}
              turnStatus={current?.status}
            />
          ),
        ]}
      />
      <QuestionSheet {...question.sheet} />
    </PageLayout>
  )
}
