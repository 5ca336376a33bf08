import { Check, Lock } from 'lucide-react'
import type { SkillRecord } from '@/services/SkillsApi'
import { cn } from '@/ui/cn'

const RING = 2 * Math.PI * 31
/** A skill's horizontal position in percent. The skills alternate between left and right. */
const placeOf = (index: number): number => (index % 2 ? 74 : 26)

interface SkillTreeProps {
  skills: readonly SkillRecord[]
  onOpenIntro: (skill: SkillRecord) => void
}

/** A winding path from skill to skill. The unlocked part is highlighted. */
export const SkillTree = ({ skills, onOpenIntro }: SkillTreeProps) => (
  <ol className="relative isolate mx-auto w-full max-w-120 before:absolute before:inset-x-0 before:-top-16 before:-z-1 before:h-80 before:bg-[radial-gradient(closest-side,rgb(var(--primary-rgb)/.12),transparent)]">
    {skills.map((skill, index) => (
      <li key={skill.id}>
        {index > 0 && (
          <svg viewBox="0 0 100 56" preserveAspectRatio="none" aria-hidden className="block h-14 w-full">
            <path
              d={`M${placeOf(index - 1)} 0C${placeOf(index - 1)} 28 ${placeOf(index)} 28 ${placeOf(index)} 56`}
              fill="none"
              strokeWidth={2}
              strokeLinecap="round"
              vectorEffect="non-scaling-stroke"
              className={skill.unlocked ? 'stroke-primary' : 'stroke-border'}
            />
          </svg>
        )}
        <SkillNode skill={skill} isRight={index % 2 === 1} onOpen={() => onOpenIntro(skill)} />
      </li>
    ))}
  </ol>
)

function SkillNode({ skill, isRight, onOpen }: { skill: SkillRecord; isRight: boolean; onOpen: () => void }) {
  const { name, icon, tagline, unlocked, progress, remainingGrowth } = skill
  const Badge = unlocked ? Check : Lock
  return (
    <button type="button" onClick={onOpen} className="relative block h-24 w-full">
      <span
        className="absolute top-1/2 grid size-[70px] -translate-1/2 place-items-center"
        style={{ left: `${isRight ? 74 : 26}%` }}
      >
        {!unlocked && (
          <svg viewBox="0 0 70 70" aria-hidden className="absolute inset-0 -rotate-90 fill-none stroke-3">
            <circle cx={35} cy={35} r={31} className="stroke-fill-hover" />
            <circle
              cx={35}
              cy={35}
              r={31}
              className="stroke-primary"
              strokeDasharray={`${RING * Math.min(1, progress)} ${RING}`}
            />
          </svg>
        )}
        <span className="grid size-[60px] place-items-center rounded-full border bg-card text-2xl">
          <span aria-hidden className={cn(!unlocked && 'opacity-45 grayscale')}>
            {icon}
          </span>
        </span>
        <span className="absolute right-0 bottom-0 grid size-5.5 place-items-center rounded-full border bg-card">
          <Badge className={cn('size-3', unlocked && 'text-success')} aria-label={unlocked ? '已解锁' : '未解锁'} />
        </span>
      </span>
      <span
        className={cn(
          'absolute top-1/2 w-[46%] -translate-y-1/2 text-sm',
          isRight ? 'right-[calc(26%+47px)] text-right' : 'left-[calc(26%+47px)] text-left',
        )}
      >
        <span className="block truncate font-semibold">{name}</span>
        <span className="block truncate text-xs text-muted-foreground">
          {unlocked ? tagline : `还需 ${remainingGrowth} 成长值`}
        </span>
      </span>
    </button>
  )
}
