import { generateUuid } from '@/core/storage/generateUuid'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceGeneration, WorkspaceGenerationRequest } from '@/services/workspaceRecords'

const MAX_REQUEST_LENGTH = 4000

/**
 * Throws if the request is too long. Call this before a workspace version is created for the request. Otherwise that
 * version would stay unused in the history.
 */
export function checkDesignPrompt(prompt: string): void {
  if (prompt.length > MAX_REQUEST_LENGTH) throw new Error('需求最多 4000 字符，可以分轮描述')
}

type Wanted = Omit<WorkspaceGenerationRequest, 'requestId'>

/** Sends generation requests. A retry after a lost response reuses the id, so that the server handles it only once. */
export function createDesignSender() {
  let unanswered: WorkspaceGenerationRequest | undefined
  return {
    forget: () => {
      unanswered = undefined
    },
    async send({ prompt, baseVersionId, mode, pageId }: Wanted): Promise<WorkspaceGeneration> {
      checkDesignPrompt(prompt)
      const before = unanswered
      const isSame =
        before?.prompt === prompt &&
        before.baseVersionId === baseVersionId &&
        before.mode === mode &&
        before.pageId === pageId
      const request = isSame ? before : { requestId: generateUuid(), prompt, baseVersionId, mode, pageId }
      unanswered = request
      const generation = await workspaceApi.generate(request)
      unanswered = undefined
      return generation
    },
  }
}

/** Throws if the server's response says that the generation has already failed or been cancelled. */
export function throwIfStopped({ status, error }: WorkspaceGeneration, otherwise: string): void {
  if (status === 'failed' || status === 'canceled') throw new Error(error || otherwise)
}
