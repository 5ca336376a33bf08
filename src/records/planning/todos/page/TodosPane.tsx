import { useImperativeHandle, useRef, type ComponentType, type Ref } from 'react'
import { Link } from 'wouter'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import { usePageActivity } from '@/core/activity/PageActivity'
import { VelmorineCalm, VelmorineFocus, VelmorineWorkout } from '@/ui/icons/brandIcons'
import { PageContainer } from '@/ui/page/PageContainer'
import type { ActionPaneHandle } from '../../actionHub/actionPanes'
import { TodosView, type TodosViewHandle } from './TodosView'

const LINKS = [
  { href: '/workout', label: '训练', hint: '跟练与计划', Icon: VelmorineWorkout },
  { href: '/mindfulness', label: '正念', hint: '呼吸与冥想', Icon: VelmorineCalm },
  { href: '/focus', label: '专注', hint: '番茄与白噪音', Icon: VelmorineFocus },
]

/** The todos as a tab of the action page. */
export const TodosPane: ComponentType<{ ref?: Ref<ActionPaneHandle> }> = ({ ref }) => {
  const { pageActive, segmentActive } = usePageActivity()
  const view = useRef<TodosViewHandle>(null)
  useImperativeHandle(ref, () => ({ create: () => view.current?.openCreate() }))
  return (
    <PageContainer
      maxWidth="desktop"
      className="pt-3"
      style={useComposerDockPadding('calc(var(--mobile-tabbar-height) + 2rem)')}
    >
      <nav aria-label="快捷入口" className="@container mb-2 grid grid-cols-3 gap-2">
        {LINKS.map(({ href, label, hint, Icon }) => (
          <Link
            key={href}
            href={href}
            className="flex min-w-0 items-center gap-1.5 rounded-control bg-fill px-2 py-2 hover:bg-fill-hover tablet:gap-2.5 tablet:px-3"
          >
            <Icon size={20} className="shrink-0" />
            <span className="min-w-0">
              <span className="block text-sm">{label}</span>
              <span className="block text-2xs text-muted-foreground @max-[17.5rem]:hidden">{hint}</span>
            </span>
          </Link>
        ))}
      </nav>
      <TodosView ref={view} route="/goals" isActive={pageActive && segmentActive} />
    </PageContainer>
  )
}
