import { toast } from 'sonner'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi, type CloudPcDisk, type Project, type ProjectDeleteResult } from '@/services/ProjectsApi'
import { pendingMessageStorage } from '../../thread/pendingMessages'
import { turnQueueOf } from '../../thread/turnQueueOf'
import { projectSession } from '../conversation/ProjectFeed'

/** Whether conversations or files would be deleted with the project. */
export const hasProjectContent = ({ taskCount, workspaceFileCount = 0 }: Project): boolean =>
  taskCount > 0 || workspaceFileCount > 0

/** Whether the deposit for the disk is used up. The server then deletes the disk after some days, with its files. */
export const isDiskExpired = (disk: CloudPcDisk | null | undefined): boolean =>
  disk?.status === 'exhausted' || disk?.status === 'released'

function formatProjectDeleteResult(result: ProjectDeleteResult): string {
  const { refundedCredits = 0, workspaceDeleted, workspaceDeletePending } = result
  const folder = workspaceDeleted
    ? '，云电脑目录已清理'
    : workspaceDeletePending
      ? '；云电脑离线，项目目录将在下次开机后清理'
      : ''
  return `项目已删除${folder}${refundedCredits > 0 ? `，退还押金 ${refundedCredits} 积分` : ''}`
}

/**
 * Deletes a project, with the queued messages and recordings of its conversations. Otherwise every sign-out would warn
 * of unsent messages that the user can't find any more.
 */
export async function deleteProject(project: Project): Promise<void> {
  const conversations = await ProjectConversationApi.list(project.id).catch(() => [])
  const result = await ProjectsApi.remove(project.id, { confirm: hasProjectContent(project) })
  for (const { id } of conversations) {
    pendingMessageStorage(id).write([])
    turnQueueOf(chatScopeKey({ sessionId: projectSession(id) })).clear()
  }
  toast.success(formatProjectDeleteResult(result))
}
