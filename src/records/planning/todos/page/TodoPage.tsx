import { Plus } from 'lucide-react'
import { useRef } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { HeaderSearchButton } from '@/ui/page/HeaderSearchButton'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { TodosView, type TodosViewHandle } from './TodosView'

/** The todos on a page of their own. */
export function TodoPage() {
  const view = useRef<TodosViewHandle>(null)
  const goBack = () => navigateBack(appRouter)
  const actions = (
    <>
      <HeaderIconButton ariaLabel="新建待办" title="新建待办" onClick={() => view.current?.openCreate()}>
        <Plus />
      </HeaderIconButton>
      <HeaderSearchButton onClick={() => appRouter.push('/search?tab=todo')} />
    </>
  )
  return (
    <PageLayout fullHeight header={<PageHeader title="任务" onBack={goBack} actions={actions} />}>
      <PageContainer maxWidth="desktop" className="pt-2 pb-12">
        <TodosView ref={view} route="/todos" isActive />
      </PageContainer>
    </PageLayout>
  )
}
