import { useState } from 'react'
import { toast } from 'sonner'
import { create } from 'zustand'
import { createFormDraft } from '@/chat/engine/drafts/createFormDraft'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import type { Project } from '@/services/ProjectsApi'
import { useBusy } from '@/ui/form/useBusy'
import { projectConversationHref } from './projectLinks'

interface NewTask {
  error: string
  isCreating: boolean
}

const begin = (): NewTask => ({ error: '', isCreating: false })

/** Keeps the entered text when the user leaves the page, until the task is created. */
const newTask = createFormDraft<{ request: string; title: string }>('project-task')
/** Kept outside the page. If the user leaves it and comes back, the form still shows that the task is being created. */
const useNewTask = create(begin)
onSessionEnd('traces', () => useNewTask.setState(begin()))

/** The form for a new task in a project. However often the button is pressed, it creates one conversation. */
export function useNewProjectTask() {
  const { request = '', title = '' } = newTask.useEntered()
  const { error, isCreating } = useNewTask()
  const [projectId, setProjectId] = useState<string>()
  const { run } = useBusy()
  const isOnView = useIsOnView()
  const createIn = async (project: Project) => {
    // Ignores a second press, even if the page was left and opened again since the first one.
    if (useNewTask.getState().isCreating) return
    useNewTask.setState({ isCreating: true, error: '' })
    const task = { prompt: request.trim(), title: title.trim() }
    let madeId = ''
    const work = async () => {
      try {
        const clientId = newTask.keyFor([project.id, task])
        madeId = (await ProjectConversationApi.create(project.id, { ...task, clientId })).conversation.id
        newTask.clear()
      } catch (failure) {
        const error = messageOf(failure, '任务创建失败，请重试')
        useNewTask.setState({ error })
        // The form shows the error, but the user may have left it.
        if (!isOnView.current) toast.error(error)
        throw failure
      }
    }
    // `replace`: the back button must not lead to the sent form.
    if (await run(work)) appRouter.replace(projectConversationHref(madeId))
    useNewTask.setState(madeId ? begin() : { isCreating: false })
  }
  const chooseProject = (id: string) => {
    setProjectId(id)
    useNewTask.setState({ error: '' })
  }
  const change = (part: { request?: string; title?: string }) => newTask.change((now) => ({ ...now, ...part }))
  return { projectId, chooseProject, request, title, change, error, isCreating, create: createIn }
}
