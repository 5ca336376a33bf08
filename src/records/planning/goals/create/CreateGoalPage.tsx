import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { actionSegmentHref } from '@/core/pages/actionHub'
import { Button } from '@/ui/form/Button'
import { useFocusAfterSaving } from '@/ui/overlays/useFocusAfterSaving'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { CreateGoalForm } from './CreateGoalForm'
import { useCreateGoalForm } from './useCreateGoalForm'

const TITLE = '设立新目标'
const goBack = () => navigateBack(appRouter, { fallback: actionSegmentHref('goals') })

export function CreateGoalPage() {
  const state = useCreateGoalForm()
  useFocusAfterSaving(state.isLoading)
  return (
    <PageLayout fullHeight header={<PageHeader title={TITLE} onBack={goBack} />}>
      <PageContainer maxWidth="desktop" className="pt-3 pb-[calc(var(--safe-area-bottom)+2rem)]">
        {/* Disabled while the goal is being created: the form is emptied afterwards, and new input would be lost. */}
        <fieldset disabled={state.isLoading} className="grid min-w-0 gap-section">
          <CreateGoalForm {...state} />
          <Button size="lg" busy={state.isLoading} className="w-full" onClick={() => void state.handleManualCreate()}>
            {state.isLoading ? '创建中...' : '创建目标'}
          </Button>
        </fieldset>
      </PageContainer>
    </PageLayout>
  )
}
