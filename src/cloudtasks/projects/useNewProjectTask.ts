import { useState } from 'react'
import { toast } from 'sonner'
import { create } from 'zustand'
import { keptForm } from '@/chat/engine/drafts/keptForm'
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

/** Who goes back from the page finds the words again, until they are a task. */
const newTask = keptForm<{ request: string; title: string }>('project-task')
/** How the saving stands, on whatever page shows the form. */
const useNewTask = create(begin)
onSessionEnd('traces', () => useNewTask.setState(begin()))

/** The form's request. However often the button is pressed, it makes one conversation. */
export function useNewProjectTask() {
  const { request = '', title = '' } = newTask.useEntered()
  const { error, isCreating } = useNewTask()
  const [projectId, setProjectId] = useState<string>()
  const { run } = useBusy()
  const isOnView = useIsOnView()
  const createIn = async (project: Project) => {
    // The page may have been left and opened again since the first press.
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
        // The form says it only to those who still see it.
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
