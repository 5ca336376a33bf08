import { Sparkles } from 'lucide-react'
import { useImperativeHandle, useState, type ComponentType, type Ref } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appRouter } from '@/core/navigation/appRouter'
import type { ActionPaneHandle } from '@/records/planning/actionHub/actionPanes'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { PageContainer } from '@/ui/page/PageContainer'
import { ActionSheetOption } from '../rows/ActionSheetOption'
import { newTaskHref, taskHref } from '../taskHref'
import { TaskInbox } from './TaskInbox'
import { TaskSearchSheet } from './TaskSearchSheet'
import { useTaskList } from './useTaskList'

/** The tasks among the segments of the action page. */
export const TasksPane: ComponentType<{ ref?: Ref<ActionPaneHandle> }> = ({ ref }) => {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const list = useTaskList()
  const [opened, setOpened] = useState<'create' | 'search'>()
  const close = () => setOpened(undefined)
  useImperativeHandle(ref, () => ({ create: () => setOpened('create'), search: () => setOpened('search') }))
  const entries = (list.jobs ?? []).map(({ id, title }) => ({
    id,
    title,
    category: '云任务' as const,
    onOpen: () => appRouter.push(taskHref(id)),
  }))
  return (
    <PageContainer
      maxWidth="desktop"
      className="pt-3"
      style={useComposerDockPadding('calc(var(--mobile-tabbar-height) + 2rem)')}
    >
      <TaskInbox list={list} hasKeyboard={isActive} />
      {/* Another segment or page takes them away. */}
      <BottomSheet open={isActive && opened === 'create'} onClose={close} title="新建">
        <div className="-mx-2 grid">
          <ActionSheetOption
            icon={Sparkles}
            label="交给 AI"
            hint="发起一次云任务"
            onClick={() => {
              close()
              appRouter.push(newTaskHref())
            }}
          />
        </div>
      </BottomSheet>
      <TaskSearchSheet
        open={isActive && opened === 'search'}
        onClose={close}
        entries={entries}
        isLoading={list.isLoading}
      />
    </PageContainer>
  )
}
