import { toast } from 'sonner'
import { appRouter } from '@/core/navigation/appRouter'
import { downloadDriveFile } from '@/media/saving/downloadDriveFile'
import { RemoteJobsApi, type RemoteJob, type RemoteJobThread } from '@/services/RemoteJobsApi'
import { useBusy } from '@/ui/form/useBusy'
import { TASKS_PATH } from '../taskHref'
import { deleteTask } from '../thread/deleteTask'
import type { TaskFeed } from './TaskFeed'

/** Actions on the latest round of a task. Only one runs at a time. */
export function useTaskActions(feed: TaskFeed, { root, latest }: RemoteJobThread) {
  const { isBusy, run } = useBusy()
  const deletion = useBusy()
  const { refresh, forget } = feed

  const retry = async () => {
    await RemoteJobsApi.retry(latest.id)
    toast.success('已重新提交')
    await refresh()
  }
  const goOn = async () => {
    await RemoteJobsApi.continue(latest.id)
    toast.success(describeStart(latest))
    await refresh()
  }
  const forgetLogin = async () => {
    const domain = latest.authDomain
    if (!domain) return
    const states = (await RemoteJobsApi.listAuthStates()).filter((state) => state.domain === domain)
    if (!states.length) {
      toast('没有找到已保存的登录态')
      return
    }
    await Promise.all(states.map(({ id }) => RemoteJobsApi.revokeAuthState(id)))
    toast.success(`已忘记 ${domain} 的登录态`)
    await refresh()
  }
  const download = async () => {
    const { artifactFileId: id, artifactName: filename } = latest
    if (id && filename) await downloadDriveFile({ id, url: '', filename })
  }
  const remove = async () => {
    const { href } = window.location
    await deleteTask(root.id)
    await forget()
    toast.success('任务已删除')
    // Polling may have found out first that the task is gone. This component is then no longer mounted, but its page is
    // still open. `replace`: the back button must not lead to a deleted task.
    if (window.location.href === href) appRouter.replace(TASKS_PATH)
  }
  return {
    isBusy,
    cancel: () => void run(() => RemoteJobsApi.cancel(latest.id).then(refresh), '取消失败'),
    retry: () => void run(retry, '重跑失败'),
    goOn: () => void run(goOn, '继续失败'),
    forgetLogin: () => void run(forgetLogin, '撤回失败'),
    download: () => void download().catch(() => toast.error('下载失败')),
    isDeleting: deletion.isBusy,
    remove: () => void deletion.run(remove, '删除失败，请重试'),
  }
}

export type TaskActions = ReturnType<typeof useTaskActions>

function describeStart({ workspaceVersions, snapshotBytes }: RemoteJob): string {
  if (workspaceVersions) return `已按 git 历史恢复工作区（${workspaceVersions} 个版本），继续执行`
  return snapshotBytes ? '已恢复上次工作区，继续执行' : '已继续执行（这一轮从工作区重新开始）'
}
