import { useState } from 'react'
import { toast } from 'sonner'
import type { Conversation } from '@/chat/engine/Conversation'
import { readChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { uploadOnce } from '@/services/uploads/uploadOnce'
import { useMediaUpload } from '@/services/uploads/useMediaUpload'
import { sendRecordingToTask } from '../sending/sendRecordingToTask'
import { sendToTask, type TaskRequirement } from '../sending/sendToTask'
import { newTaskHref, taskHref } from '../taskHref'
import { turnQueueOf } from '../thread/turnQueueOf'
import { useTurnSender } from '../thread/useTurnSender'
import { taskChoices } from './taskChoices'
import { newDraftSession, TaskCreation, type TaskOptions } from './TaskCreation'

/** The key of the stored draft. */
export const NEW_TASK_DRAFT = 'task:new'

/** A conversation whose first message creates a task. */
export function useNewTask(readOptions: () => Promise<TaskOptions>) {
  const { isUploading, isCompressing, ...uploads } = useMediaUpload()
  const [kept] = useState(() => uploadOnce(uploads))
  const [creation] = useState(() => new TaskCreation())
  const [isCreating, setIsCreating] = useState(false)

  const create = async (requirement: TaskRequirement) => {
    setIsCreating(true)
    try {
      const { job, reused } = await creation.create(requirement, await readOptions())
      toast.success(reused ? '任务已在执行' : '任务已创建，正在排队')
      // `replace`: the back button must not lead to the sent form. The task isn't opened if the user has left the form
      // meanwhile, or is already writing the next request.
      const next = readChatDraft(NEW_TASK_DRAFT)
      const isWritingOn = next && !next.sending && next.text.trim()
      if (isWritingOn) return
      taskChoices.clear()
      if (window.location.pathname === newTaskHref()) appRouter.replace(taskHref(job.id))
    } finally {
      setIsCreating(false)
    }
  }
  const submit = async (requirement: TaskRequirement) => {
    try {
      await creation.once(() => create(requirement))
    } catch (failure) {
      toast.error(messageOf(failure, '创建任务失败，请重试'))
      throw failure
    }
  }
  /** Recordings that haven't become tasks yet. */
  const unsent = turnQueueOf(NEW_TASK_DRAFT)
  useTurnSender(unsent, { deliver: async (turn) => create(await turn.prepare()) })
  const host = () => ({
    sessionId: creation.draftSessionId,
    uploads: kept,
    submit,
    isQueueing: false,
    isNew: true,
    queue: unsent.add,
  })
  const conversation: Conversation = {
    key: NEW_TASK_DRAFT,
    messages: [],
    isInitializing: false,
    takesAttachments: true,
    takesDriveItems: true,
    isUploading,
    isCompressing,
    send: async (message) => sendToTask(host(), message),
    // Each recording has its own draft session, because a new task gets all messages of its session. Otherwise the
    // task for a text that the user sends during the upload would also contain the recording.
    sendVoice: async (recording, message) =>
      sendRecordingToTask({ ...host(), sessionId: newDraftSession() }, message, recording),
    uploadVoice: uploads.uploadVoiceRecording,
  }
  return { conversation, isCreating, unsent }
}
