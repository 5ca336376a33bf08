import { CirclePlay, Lock } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import type { SkillRecord } from '@/services/SkillsApi'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { Button } from '@/ui/form/Button'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { SkillIntroDialog } from './SkillIntroDialog'

const HOW_TO_UNLOCK = '成长值自动解锁 · 完成系统任务即可积累成长值'

interface SkillUnlockScreenProps {
  skill: SkillRecord
  isSegment?: boolean
}

/** Shown instead of a page that the user hasn't unlocked yet. */
export const SkillUnlockScreen = ({ skill, isSegment }: SkillUnlockScreenProps) =>
  isSegment ? (
    <SegmentColumn>
      <SkillProgress skill={skill} />
    </SegmentColumn>
  ) : (
    <SettingsFrame title={skill.name}>
      <SkillProgress skill={skill} />
    </SettingsFrame>
  )

const SegmentColumn = ({ children }: { children: ReactNode }) => (
  <div className="flex h-full flex-col overflow-y-auto px-gutter" style={useComposerDockPadding('7rem')}>
    {children}
  </div>
)

function SkillProgress({ skill }: { skill: SkillRecord }) {
  const [isIntroOpen, setIntroOpen] = useState(false)
  const { icon, name, tagline, description, currentGrowth, requiredGrowth, remainingGrowth, progress } = skill
  return (
    <>
      <div className="m-auto grid w-full max-w-96 justify-items-center gap-2 py-8 text-center">
        <div className="relative mb-3 grid size-24 place-items-center rounded-panel bg-fill text-4xl">
          <span aria-hidden>{icon}</span>
          <span className="absolute -right-1.5 -bottom-1.5 grid size-8 place-items-center rounded-full border bg-card">
            <Lock className="size-4" aria-label="未解锁" />
          </span>
        </div>
        <h2 className="text-xl font-semibold">{name}</h2>
        <p className="text-sm text-muted-foreground">{tagline}</p>
        <div className="mt-5 w-full">
          <p className="flex justify-between pb-2 text-sm tabular-nums">
            <span>成长值进度</span>
            <span>
              {currentGrowth} / {requiredGrowth}
            </span>
          </p>
          <ProgressBar value={progress * 100} ariaLabel="成长值进度" />
          <p className="pt-2 text-sm tabular-nums">还需 {remainingGrowth}</p>
          <p className="text-xs text-muted-foreground">{HOW_TO_UNLOCK}</p>
        </div>
        <p className="my-4 text-sm text-pretty text-muted-foreground">{description}</p>
        <Button variant="outline" onClick={() => setIntroOpen(true)}>
          <CirclePlay className="size-4" aria-hidden />
          看介绍视频
        </Button>
      </div>
      <SkillIntroDialog open={isIntroOpen} skill={skill} onClose={() => setIntroOpen(false)} />
    </>
  )
}
