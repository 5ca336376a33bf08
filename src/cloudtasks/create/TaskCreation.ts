import { keptForm } from '@/chat/engine/drafts/keptForm'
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

/** Names the request for the next run too: a page that is loaded anew finds the words in its composer again. */
const newTask = keptForm('cloud-task')

/** The making of one task, however often it is tried. */
export class TaskCreation {
  /** Where the request is composed. Another one after each failure: what stands there may have been taken. */
  draftSessionId = newDraftSession()
  /** However late the words are sent again: the page may have been open in a pocket. */
  private readonly keyFor = createRequestKey((request) => newTask.keyFor(request))
  private running?: Promise<void>

  /** Two quick taps are one. */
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
