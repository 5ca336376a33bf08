import { createFormDraft } from '@/chat/engine/drafts/createFormDraft'
import { generateUuid } from '@/core/storage/generateUuid'
import { createRequestKey } from '@/core/storage/requestKey'
import { RemoteJobsApi, type NewRemoteJob } from '@/services/RemoteJobsApi'
import type { TaskRequirement } from '../sending/sendToTask'
import type { MgSkillConfig } from './mgAnimation'
import { deriveTaskTitle, taskPrompt } from './taskRequest'

export interface TaskOptions {
  projectId?: string
  permissions?: object
  skill?: MgSkillConfig
}

/**
 * Stores the idempotency key of the last request on the device. If the restored text is sent again after a reload, the
 * server creates no second task.
 */
const newTask = createFormDraft('cloud-task')

/** Creates one task, however often the user has to try. */
export class TaskCreation {
  /**
   * The chat session in which the request's messages are stored. It changes after each failure, because the server may
   * already have used the old one for a task.
   */
  draftSessionId = newDraftSession()
  /** Returns the same key for the same request, even if the user sends it again much later. */
  private readonly keyFor = createRequestKey((request) => newTask.keyFor(request))
  private running?: Promise<void>

  /** Calls made while the first one is running get its result, so a double tap creates one task. */
  once(work: () => Promise<void>): Promise<void> {
    this.running ??= work().finally(() => {
      this.running = undefined
    })
    return this.running
  }

  async create(requirement: TaskRequirement, options: TaskOptions) {
    const { content, attachments, skipUserMessage, sessionId = this.draftSessionId } = requirement
    const words = content.trim()
    const request = {
      title: deriveTaskTitle(words, attachments),
      prompt: taskPrompt(words, options.skill),
      ...(attachments.length && { attachments }),
      ...(options.projectId && { projectId: options.projectId }),
      ...(options.permissions && { permissions: options.permissions }),
    }
    try {
      const made = await RemoteJobsApi.create({
        ...request,
        draftSessionId: sessionId,
        skipUserMessage,
        idempotencyKey: this.keyFor(request),
      } satisfies NewRemoteJob)
      newTask.clear()
      return made
    } catch (failure) {
      this.draftSessionId = newDraftSession()
      throw failure
    }
  }
}

export const newDraftSession = (): string => `task:draft-${generateUuid()}`
