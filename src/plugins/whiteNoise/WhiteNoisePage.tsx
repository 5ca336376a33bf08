/*
 * Frames the mixer as a full-height page with a title bar and a back button. The page also starts
 * the sound engine, so that changes in the store are heard even if no other component has started
 * it before.
 */
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { useWhiteNoiseEngine } from './engine/whiteNoiseEngine'
import { WhiteNoiseMixer } from './mixer/WhiteNoiseMixer'

/** "白噪音": only the part between the title and the play bar scrolls. */
export function WhiteNoisePage() {
  useWhiteNoiseEngine()
  const goBack = () => navigateBack(appRouter)
  return (
    <PageLayout fullHeight contentClassName="overflow-hidden" header={<PageHeader title="白噪音" onBack={goBack} />}>
      <PageContainer maxWidth="desktop" className="flex min-h-0 grow flex-col pb-(--safe-area-bottom)">
        <WhiteNoiseMixer />
      </PageContainer>
    </PageLayout>
  )
}
