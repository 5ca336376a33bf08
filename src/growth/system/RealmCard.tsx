import { CircleStar, Zap } from 'lucide-react'
import { useEffect, useState } from 'react'
import type { SystemProfile } from '@/services/SystemApi'
import { Card } from '@/ui/page/Card'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { formatBoosterRemaining, realmProgress } from '../tasks/taskTexts'
import type { GrowthTemplate } from '../template/growthTemplates'

const CHIP = 'flex items-center gap-1.5 rounded-full bg-fill px-2.5 py-1 text-xs [&_svg]:size-4 [&_svg]:text-primary'

/** The user's level, and the progress to the next one. */
export function RealmCard({ profile, template }: { profile: SystemProfile; template: GrowthTemplate }) {
  const { percent, remaining } = realmProgress(profile)
  const { nextLevelTitle, coinBoosterRate, coinBoosterExpiresAt } = profile
  const now = useClock(!!coinBoosterExpiresAt)
  const boostedFor = coinBoosterRate ? formatBoosterRemaining(coinBoosterExpiresAt, now) : undefined
  return (
    <Card
      className="border-primary-line p-5 tabular-nums"
      style={{ backgroundImage: `linear-gradient(${template.theme.cardBg} 0 0)` }}
    >
      <p className="flex flex-wrap justify-between gap-x-4 text-xs text-muted-foreground">
        <span>
          {template.name} · {profile.userTitle}
        </span>
        <span>已完成 {profile.tasksCompleted} 次任务</span>
      </p>
      <p className="mt-2 mb-3.5 flex flex-wrap items-baseline justify-between gap-x-4">
        <span className="text-3xl font-semibold text-primary">{profile.levelTitle}</span>
        {remaining !== null && <span className="text-xs text-muted-foreground">下一境界 · {nextLevelTitle}</span>}
      </p>
      <ProgressBar
        value={percent}
        ariaLabel="境界进度"
        className="mb-2 h-2"
        barClassName="bg-linear-to-r from-primary to-(--accent-text)"
      />
      <p className="flex flex-wrap justify-between gap-x-4 text-xs text-muted-foreground">
        <span>成长值 {profile.growthValue}</span>
        <span>{remaining === null ? '已臻化境' : `距「${nextLevelTitle}」还需 ${remaining}`}</span>
      </p>
      <p className="mt-4 flex flex-wrap gap-2">
        <span className={CHIP}>
          <CircleStar aria-hidden />
          {profile.starCoins} {template.currencyName}
        </span>
        {boostedFor && (
          <span className={CHIP}>
            <Zap aria-hidden />
            {template.currencyName} ×{coinBoosterRate} · 剩余 {boostedFor}
          </span>
        )}
      </p>
    </Card>
  )
}

const LOOK_AGAIN_MS = 30_000

/** The current time. It is updated regularly while a countdown is running. */
function useClock(isRunning: boolean): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!isRunning) return
    const look = () => setNow(Date.now())
    look()
    const timer = setInterval(look, LOOK_AGAIN_MS)
    return () => clearInterval(timer)
  }, [isRunning])
  return now
}
