import { ActiveTimerCard } from '@/records/planning/focus/ActiveTimerCard'
import { CloudTasksCard } from './CloudTasksCard'
import { HomeAudioMiniPlayer } from './HomeAudioMiniPlayer'
import { TodayPlanPanel } from './plan/TodayPlanPanel'
import { DecisionsCard } from './proactive/DecisionsCard'
import { SuggestionsCard } from './proactive/SuggestionsCard'
import { useProactiveFeed } from './proactive/useProactiveFeed'

/** What the day brings. Each card is there only while it has something to show. */
export function DayCards({ today }: { today: string }) {
  const { suggestions, inbox, refresh } = useProactiveFeed()
  return (
    <>
      <DecisionsCard decisions={inbox?.decisions ?? []} episode={inbox?.episode ?? null} onChanged={refresh} />
      <SuggestionsCard suggestions={suggestions} onChanged={refresh} />
      <ActiveTimerCard />
      <TodayPlanPanel today={today} />
      <CloudTasksCard />
      <HomeAudioMiniPlayer />
    </>
  )
}
