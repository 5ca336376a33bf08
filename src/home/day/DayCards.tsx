import { Suspense } from 'react'
import { SCHEDULE_SHEET_HREF } from '@/core/pages/actionHub'
import { ActiveTimerCard } from '@/records/planning/focus/ActiveTimerCard'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { useVaultTransferState } from '@/vault/transfer/vaultTransferState'
import { CloudTasksCard } from './CloudTasksCard'
import { HomeAudioMiniPlayer } from './HomeAudioMiniPlayer'
import { HomeWhiteNoiseMiniPlayer } from './HomeWhiteNoiseMiniPlayer'
import { TodayPlanPanel } from './plan/TodayPlanPanel'
import { DecisionsCard } from './proactive/DecisionsCard'
import { SuggestionsCard } from './proactive/SuggestionsCard'
import { useProactiveFeed } from './proactive/useProactiveFeed'

const VaultTransferCard = lazyWithFallback(
  async () => (await import('@/vault/transfer/VaultTransferCard')).VaultTransferCard,
)

/** Today's cards. Each one is only shown while it has content. */
export function DayCards({ today }: { today: string }) {
  const isMoving = useVaultTransferState(({ running }) => running)
  const { suggestions, inbox, refresh } = useProactiveFeed()
  return (
    <>
      <DecisionsCard decisions={inbox?.decisions ?? []} episode={inbox?.episode ?? null} onChanged={refresh} />
      <SuggestionsCard suggestions={suggestions} onChanged={refresh} allHref={SCHEDULE_SHEET_HREF} />
      <ActiveTimerCard />
      <TodayPlanPanel today={today} />
      <CloudTasksCard />
      <HomeAudioMiniPlayer />
      <HomeWhiteNoiseMiniPlayer />
      {isMoving && (
        <Suspense>
          <VaultTransferCard />
        </Suspense>
      )}
    </>
  )
}
