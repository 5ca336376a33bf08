/*
 * Provides the pages, cards and background watcher for cloud tasks and projects, along with what a
 * sign-out needs: cleaners that delete local data and counters for unsent work. Most code is
 * loaded on demand, while the pane is registered with the action hub in bind.
 */
import { registerActionPane } from '@/records/planning/actionHub/actionPanes'
import { forgetSeenJobs } from '@/services/jobSeen'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, part, segment } from './lazyParts'

export const cloudtasks: FeatureBindings = {
  pages: {
    '/tasks': page(() => import('@/cloudtasks/list/RemoteJobsPage'), 'RemoteJobsPage'),
    '/tasks/new': page(() => import('@/cloudtasks/create/RemoteJobNewPage'), 'RemoteJobNewPage'),
    '/tasks/detail': page(() => import('@/cloudtasks/conversation/RemoteJobChatPage'), 'RemoteJobChatPage'),
    '/cloud-pc': page(() => import('@/cloudtasks/cloudPc/CloudPcPage'), 'CloudPcPage'),
    '/project-detail': page(() => import('@/cloudtasks/projects/ProjectDetailPage'), 'ProjectDetailPage'),
    '/project-conversation': page(
      () => import('@/cloudtasks/projects/conversation/ProjectConversationPage'),
      'ProjectConversationPage',
    ),
    '/project-conversation/new': page(() => import('@/cloudtasks/projects/ProjectTaskNewPage'), 'ProjectTaskNewPage'),
  },
  cards: {
    agent_progress: card(() => import('@/cloudtasks/cards/AgentProgressCard'), 'AgentProgressCard'),
    job_question: card(() => import('@/cloudtasks/cards/JobQuestionCard'), 'JobQuestionCard'),
    schedule_task: card(() => import('@/cloudtasks/scheduled/ScheduleTaskCard'), 'ScheduleTaskCard'),
  },
  hosts: [part(() => import('@/cloudtasks/BackgroundWorkWatcher'), 'BackgroundWorkWatcher')],
  cleaners: {
    // The user id goes to the cleaner so that it can pick out that user's data. The import waits
    // until the cleaner runs.
    快捷任务: async (userId) => (await import('@/cloudtasks/quick/quickTasks')).forgetQuickTasks(userId),
    任务查看标记: forgetSeenJobs,
    待发送消息: async (userId) => (await import('@/cloudtasks/thread/pendingMessages')).forgetPendingMessages(userId),
  },
  unsent: {
    // Counts turns held in memory and takes no user id, unlike the pending messages below.
    待发送录音: async () => (await import('@/cloudtasks/thread/turnQueueOf')).countTurnsInMemory(),
    // Comes from the same module as the cleaner of the same name, so what is counted before a
    // sign-out and what is deleted by it stay together.
    待发送消息: async (userId) => (await import('@/cloudtasks/thread/pendingMessages')).countPendingMessages(userId),
  },
  // The action hub has no table in FeatureBindings, so its pane is registered here.
  bind: () => {
    registerActionPane('tasks', {
      Pane: segment(() => import('@/cloudtasks/list/TasksPane'), 'TasksPane'),
      createLabel: '新建',
      searchLabel: '搜索任务',
    })
  },
}
