import { putChatCard } from '@/chat/engine/cards/store'
import { dropSessionCache } from '@/chat/engine/history/chatHistoryCache'
import { assistantToolWorked } from '@/chat/engine/tools/assistantWrites'
import { APPROVED_ASYNC_TASK_EVENT } from '@/chat/engine/useAsyncTaskPolling'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { refreshAlbumAfterDelete, removeFromCachedLists } from '@/media/album/albumImagesApi'
import { notifyBackgroundWorkChanged } from '@/services/backgroundWorkEvents'
import type { OperationResult, RemoteJobProposal } from '@/services/ProposalsApi'
import { PROPOSE_CLOUD_TASK } from './operationKinds'

const DELETIONS_OF_FILES = new Set(['move_app_drive_file_to_trash', 'delete_app_album_photo'])

/** Updates the rest of the app after the operations of a proposal were executed. */
export function refreshAfterProposal({ operations, results }: RemoteJobProposal, userId: string): void {
  for (const result of results ?? []) {
    if (!result.ok) continue
    assistantToolWorked(result.type)
    if (DELETIONS_OF_FILES.has(result.type)) {
      const deletions = operations.filter(({ type }) => type === result.type)
      const fileIds = deletions.flatMap(({ payload }) => (typeof payload?.fileId === 'string' ? payload.fileId : []))
      Promise.all([refreshAlbumAfterDelete(result.deletedMessageIds), removeFromCachedLists(fileIds)]).catch(
        (failure: unknown) => appLogger.warn('[Chat] 未能刷新照片和网盘缓存', { error: failureText(failure) }),
      )
    }
    if (result.type === 'delete_finance_record')
      for (const { type, payload } of operations)
        // The card of the deleted bill is still in the conversation, so it has to say that the bill is gone.
        if (type === result.type && typeof payload?.billId === 'string')
          putChatCard({ type: 'finance', id: payload.billId, deleted: true })
    if (result.type === 'delete_app_chat_session') {
      const deletion = operations.find(({ type }) => type === result.type)
      const sessionId = deletion?.payload?.sessionId
      if (typeof sessionId === 'string') forgetSession(userId, sessionId)
    }
    if (result.taskId) announceTask(result, userId)
  }
}

function forgetSession(userId: string, sessionId: string): void {
  void dropSessionCache(userId, sessionId)
  if (new URLSearchParams(window.location.search).get('sessionId') === sessionId) appRouter.replace('/')
}

function announceTask({ type, taskId }: OperationResult, userId: string): void {
  const event =
    type === PROPOSE_CLOUD_TASK
      ? new CustomEvent('agent-task-started', { detail: { taskId } })
      : new CustomEvent(APPROVED_ASYNC_TASK_EVENT, { detail: { userId, taskId, toolName: type } })
  window.dispatchEvent(event)
  if (type === PROPOSE_CLOUD_TASK) notifyBackgroundWorkChanged()
}
