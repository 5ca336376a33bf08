import type { RemoteJob, RemoteJobThread } from '@/services/RemoteJobsApi'
import { ActiveJobStatuses, isJobResumable } from '@/services/remoteJobStatus'
import { isConfirmTimeoutPause } from '../rounds/roundTexts'

/** Which card is shown above the composer. */
type StatusBar = 'question' | 'login' | 'refreshing-login' | 'interrupted' | 'failed' | 'download'

const LOGIN_REFRESHES = '登录中，准备执行'

/** Statuses of a round in which the next message of the user is queued until the round ends. */
const JOB_QUEUE_STATUSES = ['queued', 'claimed', 'running']

export function describeTaskState({ latest, pendingQuestion }: RemoteJobThread) {
  const isActive = ActiveJobStatuses.includes(latest.status)
  const waitsForAnswer = latest.status === 'waiting_question' || !!pendingQuestion
  const waitsForLogin = latest.status === 'waiting_input'
  const refreshesLogin = !!latest.loginUrl && latest.currentStep === LOGIN_REFRESHES
  return {
    isActive,
    /** The agent is working and needs nothing from the user. */
    isRunnable: isActive && !waitsForAnswer && !waitsForLogin && !refreshesLogin,
    isQueueing: !waitsForAnswer && JOB_QUEUE_STATUSES.includes(latest.status),
    placeholder: waitsForAnswer
      ? '请先回答弹窗里的问题'
      : waitsForLogin
        ? '输入验证码或发「完成」'
        : isActive
          ? '执行中，可随时补充'
          : '说说下一步需求',
    statusBar: isActive
      ? waitsForAnswer
        ? 'question'
        : waitsForLogin
          ? 'login'
          : refreshesLogin
            ? 'refreshing-login'
            : undefined
      : statusBarAfterEnd(latest),
  } as const
}

function statusBarAfterEnd(latest: RemoteJob): StatusBar | undefined {
  // A task that paused because its questions weren't answered has a card in the chat, so none is shown here.
  if (isConfirmTimeoutPause(latest)) return undefined
  if (isJobResumable(latest)) return 'interrupted'
  if (latest.status === 'failed') return 'failed'
  return latest.artifactFileId ? 'download' : undefined
}
