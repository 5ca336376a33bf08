import { useEffect, useRef, useState } from 'react'
import { useSearchParams } from 'wouter'
import { useStore } from 'zustand'
import { usePolling } from '@/core/activity/usePolling'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { refreshThisTab } from '@/localdata/queryCache/recordsChanged'
import { markJobSeen } from '@/services/markJobSeen'
import { VelmorineTask } from '@/ui/icons/brandIcons'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { onQuestionReanswered } from '../ask/questionReanswered'
import { TASKS_PATH } from '../taskHref'
import { forgetTask } from '../thread/deleteTask'
import { ThreadStates } from '../thread/ThreadStates'
import { Task } from './Task'
import { TaskFeed } from './TaskFeed'

const THREAD_POLL_MS = 1_000
const MESSAGES_POLL_MS = 4_000

const goBack = () => navigateBack(appRouter, { fallback: TASKS_PATH })

/** The page of one cloud task: its conversation, its progress and its results. */
export function RemoteJobChatPage() {
  const [query] = useSearchParams()
  const jobId = query.get('id') ?? ''
  return jobId ? <TaskPage key={jobId} jobId={jobId} /> : <p className="grid h-dvh place-content-center">缺少任务 id</p>
}

function TaskPage({ jobId }: { jobId: string }) {
  const [feed] = useState(() => new TaskFeed(jobId))
  const thread = useStore(feed.store, (state) => state.thread)
  const isGone = useStore(feed.store, (state) => state.isGone)
  useEffect(() => {
    void feed.open()
    return feed.close
  }, [feed])
  // When the task's question is answered in the main chat, the task continues, so its state is loaded again.
  useEffect(() => onQuestionReanswered(() => void feed.refresh()), [feed])
  usePolling({ enabled: true, intervalMs: THREAD_POLL_MS, pollImmediately: false, onPoll: feed.pollThread })
  usePolling({ enabled: true, intervalMs: MESSAGES_POLL_MS, pollImmediately: false, onPoll: feed.pollMessages })

  // The task was deleted on another device.
  useEffect(() => {
    if (isGone) forgetTask(jobId)
  }, [isGone, jobId])

  const seenId = thread?.root.id
  const endedAt = thread?.latest.completedAt
  // Marks the task as seen when it is opened, and again when it ends while it is on screen.
  useEffect(() => {
    if (seenId) void markJobSeen(seenId)
  }, [seenId, endedAt])

  const endedRounds = thread?.jobs?.filter(({ completedAt }) => completedAt).length
  const knownRounds = useRef(endedRounds)
  // When a round of the task ends, its last messages are available, so they are loaded then.
  useEffect(() => {
    if (knownRounds.current !== undefined && endedRounds !== knownRounds.current) {
      void feed.refresh()
      // The list of files only polls during rounds that were started on this device.
      refreshThisTab('remote-job')
    }
    knownRounds.current = endedRounds
  }, [feed, endedRounds])

  if (thread) return <Task jobId={jobId} feed={feed} thread={thread} onBack={goBack} />
  return (
    <PageLayout fullHeight header={<PageHeader title="任务对话" onBack={goBack} />}>
      <ThreadStates
        feed={feed}
        icon={VelmorineTask}
        gone="这个任务已经不在了"
        failed="任务会话加载失败，请检查网络后重试"
        offline="联网后打开过此任务，断网也能查看上次的对话与结果"
      />
    </PageLayout>
  )
}
