import type { TaskRequirement } from '@/chat/engine/send/task/sendToTask'
import { generateUuid } from '@/core/storage/generateUuid'
import { RemoteJobsApi, type NewRemoteJob } from '@/services/RemoteJobsApi'
import type { MgSkillConfig } from './mgAnimation'
import { deriveTaskTitle, taskPrompt } from './taskRequest'

export interface TaskOptions {
  projectId?: string
  permissions?: object
  skill?: MgSkillConfig
}

/** The making of one task, however often it is tried. */
export class TaskCreation {
  /** Where the request is composed. Another one after each failure: what stands there may have been taken. */
  draftSessionId = newDraftSession()
  private lastRequest = ''
  private key = generateUuid()
  private running?: Promise<void>

  /** Two quick taps are one. */
  once(work: () => Promise<void>): Promise<void> {
    this.running ??= work().finally(() => {
      this.running = undefined
    })
    return this.running
  }

  async create({ content, attachments, skipUserMessage }: TaskRequirement, options: TaskOptions) {
    const words = content.trim()
    const request = {
      title: deriveTaskTitle(words, attachments),
      prompt: taskPrompt(words, options.skill),
      ...(attachments.length && { attachments }),
      ...(options.projectId && { projectId: options.projectId }),
      ...(options.permissions && { permissions: options.permissions }),
    }
    // Only the same request is the same task: another one must not be answered with the first.
    const text = JSON.stringify(request)
    if (text !== this.lastRequest) this.key = generateUuid()
    this.lastRequest = text
    const { draftSessionId, key: idempotencyKey } = this
    try {
      return await RemoteJobsApi.create({
        ...request,
        draftSessionId,
        skipUserMessage,
        idempotencyKey,
      } satisfies NewRemoteJob)
    } catch (failure) {
      this.draftSessionId = newDraftSession()
      throw failure
    }
  }
}

const newDraftSession = (): string => `task:draft-${generateUuid()}`
