import { useState } from 'react'
import { useSearchParams } from 'wouter'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import type { RemoteJob, RemoteJobThread } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { QuestionSheet } from '../ask/QuestionSheet'
import { TaskFiles } from '../files/TaskFiles'
import { RemoteJobDeleteDialog } from '../list/RemoteJobDeleteDialog'
import { TaskCreditsSheet } from '../menu/TaskCreditsSheet'
import { TaskMoreMenu, type TaskSheet } from '../menu/TaskMoreMenu'
import { TaskSkillsSheet } from '../menu/TaskSkillsSheet'
import { useTaskSettings } from '../menu/useTaskSettings'
import { TaskPanelTrack } from '../thread/TaskPanelTrack'
import { TaskChatPanel } from './TaskChatPanel'
import type { TaskFeed } from './TaskFeed'
import { useTaskActions } from './useTaskActions'
import { useTaskQuestion } from './useTaskQuestion'

interface TaskProps {
  jobId: string
  feed: TaskFeed
  thread: RemoteJobThread
  onBack: () => void
}

/** The conversation of a task, its files, and the sheets that its menu opens. */
export function Task({ jobId, feed, thread, onBack }: TaskProps) {
  const { root, latest } = thread
  const isOnline = useOnlineStatus()
  const actions = useTaskActions(feed, thread)
  const question = useTaskQuestion(jobId, feed, thread)
  const { showsFiles, hasShownFiles, show } = useShownPanel()
  const [sheet, setSheet] = useState<TaskSheet>()
  // The sheet with the skills loads their list, so it isn't rendered before it is first opened.
  const [hasSkills, setHasSkills] = useState(false)
  const close = () => setSheet(undefined)
  const { openSettings, settingsSheet } = useTaskSettings(root.id)
  const menu = (
    <TaskMoreMenu
      showsFiles={showsFiles}
      fileCount={latest.artifactCount ?? 0}
      canDelete={!ActiveJobStatuses.includes(latest.status)}
      onToggleFiles={() => show(!showsFiles)}
      onOpen={(wanted) => {
        if (wanted === 'permissions') openSettings()
        else setSheet(wanted)
        if (wanted === 'skills') setHasSkills(true)
      }}
    />
  )
  return (
    <PageLayout
      fullHeight
      contentClassName="overflow-hidden"
      header={
        <>
          <MobilePageHeader sticky title={root.title} titleLayout="flow" onBack={onBack} rightContent={menu} />
          <DesktopPageHeader
            sticky
            titleAlign="start"
            title={
              <>
                {root.title} <StatusMark job={latest} />
              </>
            }
            onBack={onBack}
            actions={menu}
          />
        </>
      }
    >
      {!isOnline && (
        <PageContainer maxWidth="desktop" className="py-2">
          <CachedContentNotice />
        </PageContainer>
      )}
      <TaskPanelTrack
        panel={showsFiles ? 1 : 0}
        onPanelChange={(panel) => show(panel === 1)}
        panels={[
          <TaskChatPanel key="chat" {...{ jobId, feed, thread, actions, question }} />,
          hasShownFiles && <TaskFiles key="files" jobId={jobId} root={root} />,
        ]}
      />
      <QuestionSheet {...question.sheet} />
      <TaskCreditsSheet open={sheet === 'credits'} onClose={close} jobId={jobId} />
      {settingsSheet}
      {hasSkills && <TaskSkillsSheet open={sheet === 'skills'} onClose={close} taskId={root.id} />}
      <RemoteJobDeleteDialog
        job={sheet === 'delete' ? root : undefined}
        isDeleting={actions.isDeleting}
        onClose={close}
        onConfirm={actions.remove}
      />
    </PageLayout>
  )
}

function StatusMark({ job: { status, progress } }: { job: RemoteJob }) {
  const isWorking = status === 'claimed' || status === 'running'
  const label = JOB_STATUS_LABELS[status] ?? status
  return (
    <span className="relative -top-0.5 ml-1 inline-flex tabular-nums">
      <StatusBadge tone={isWorking ? 'soft' : 'plain'}>
        {isWorking ? `${label} · ${progress ?? 0}%` : label}
      </StatusBadge>
    </span>
  )
}

/** Whether the conversation or the files are shown. The URL keeps this, without a new history entry. */
function useShownPanel() {
  const [query] = useSearchParams()
  const [showsFiles, setShowsFiles] = useState(() => query.get('view') === 'workspace')
  const [hasShownFiles, setHasShownFiles] = useState(showsFiles)
  const show = (files: boolean) => {
    setShowsFiles(files)
    if (files) setHasShownFiles(true)
    const { pathname, search, hash } = window.location
    const next = new URLSearchParams(search)
    if (files) next.set('view', 'workspace')
    else next.delete('view')
    appRouter.replace(`${pathname}?${next}${hash}`)
  }
  return { showsFiles, hasShownFiles, show }
}
