/*
 * Lists the conversations of one project and keeps the surrounding page informed about changes.
 * `useProjectConversations` loads and polls the list, and `ListStates` chooses between loading,
 * failure, empty and the list itself. The conversations are then grouped by `groupTasks`, which
 * gets the time of the last activity as `createdAt`, and each is drawn as a row that opens it.
 * Separately, an effect compares the ids and statuses with those seen before and calls `onChange`
 * if they differ.
 */
import { Plus, RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { Button } from '@/ui/form/Button'
import { VelmorineProject } from '@/ui/icons/brandIcons'
import { ListStates } from '@/ui/lists/ListStates'
import { EmptyState } from '@/ui/page/EmptyState'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { groupTasks } from '../../rows/groupTasks'
import { TaskListGroups } from '../../rows/TaskListGroups'
import { TaskListSkeleton } from '../../rows/TaskListSkeleton'
import { newProjectTaskHref, projectConversationHref } from '../projectLinks'
import { getConversationActivityAt, getConversationStatus } from '../turnTexts'
import { ProjectConversationRow } from './ProjectConversationRow'
import { useProjectConversations } from './useProjectConversations'

interface ProjectConversationsSectionProps {
  projectId: string
  /**
   * Called when a conversation was added or removed, or its status has changed: the project's totals are outdated then.
   */
  onChange: () => void
}

/** The conversations of a project, grouped by status. */
export function ProjectConversationsSection({ projectId, onChange }: ProjectConversationsSectionProps) {
  // Polls every 2 seconds while a conversation is active and every 10 seconds otherwise, so
  // changes made elsewhere also arrive here and are passed on through `onChange`.
  const list = useProjectConversations(projectId)
  // Joins ids and statuses into one string, such as "a failed,b failed", because effects compare
  // dependencies by identity and a reloaded array could differ with the same content. A new title
  // or more progress leaves the string as it is. It is undefined until there is data, but "" for
  // an empty list.
  const states = list.data?.map((each) => [each.id, getConversationStatus(each)].join(' ')).join()
  const before = useRef(states)
  // The caller may pass a new function on each render. As an effect event, the latest one is
  // called without running the effect again.
  const tell = useEffectEvent(onChange)
  useEffect(() => {
    // The first list to arrive is no change, so nothing is reported while `before` is undefined.
    // An empty list has set it to "", so the first conversation added to it is reported.
    if (before.current !== undefined && before.current !== states) tell()
    before.current = states
  }, [states])
  // Used by the button in the header and by the one in the empty state.
  const create = () => appRouter.push(newProjectTaskHref(projectId))
  return (
    <section aria-label="项目会话" className="flex min-h-0 flex-1 flex-col">
      <header className="shrink-0 border-b border-border">
        <PageContainer maxWidth="desktop" className="flex min-h-13 items-center gap-2">
          <VelmorineProject size={20} aria-hidden className="shrink-0" />
          <h2 className="font-semibold">项目会话</h2>
          {list.hasActive && <StatusBadge tone="soft">执行中</StatusBadge>}
          <HeaderIconButton
            ariaLabel="刷新项目会话"
            onClick={() => void list.refresh({ force: true })}
            className="ml-auto"
          >
            <RefreshCw />
          </HeaderIconButton>
          <Button variant="outline" size="sm" onClick={create}>
            <Plus size={16} aria-hidden />
            新建任务
          </Button>
        </PageContainer>
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <PageContainer maxWidth="desktop" className="grid grid-cols-[minmax(0,1fr)] gap-section py-4">
          <ListStates
            query={list}
            failed="项目会话加载失败"
            retryLabel="重新加载"
            loading={<TaskListSkeleton label="正在加载项目会话" />}
            offline="联网后打开过此项目，断网也能查看它的会话"
            empty={
              <EmptyState
                icon={VelmorineProject}
                title="还没有项目会话"
                hint="创建一个会话，让云电脑在这个项目的目录里开始工作；之后的每句话都是一轮，随时可以接着聊。"
                action={
                  <Button onClick={create}>
                    <Plus size={16} aria-hidden />
                    新建任务
                  </Button>
                }
              />
            }
          >
            {(conversations) => (
              <TaskListGroups
                groups={groupTasks(
                  conversations.map((conversation) => ({
                    id: conversation.id,
                    conversation,
                    status: getConversationStatus(conversation),
                    createdAt: getConversationActivityAt(conversation),
                  })),
                )}
                renderItem={({ id, conversation }) => (
                  <ProjectConversationRow
                    key={id}
                    conversation={conversation}
                    onOpen={() => appRouter.push(projectConversationHref(id))}
                  />
                )}
              />
            )}
          </ListStates>
        </PageContainer>
      </div>
    </section>
  )
}
