import { cn } from '@/ui/cn'
import type { TaskGrade } from './taskTexts'

const LOOKS: Readonly<Record<TaskGrade, readonly [from: string, to: string, text: string, glow: string]>> = {
  SSS: ['#fff3a8', '#ff7a45', '#3a1400', '#ffb020'],
  SS: ['#ffe28a', '#ffb020', '#3a2000', '#ffb020'],
  S: ['#ffd8a8', '#ff9f43', '#3a2000', '#ff9f43'],
  A: ['#c9b0ff', '#8b5cf6', '#ffffff', '#8b5cf6'],
  B: ['#9bd0ff', '#3b82f6', '#ffffff', '#3b82f6'],
  C: ['#d7dee8', '#94a3b8', '#1f2937', '#94a3b8'],
}

/** A task's grade as a medal. Its colours are the same in every theme. */
export function TaskGradeBadge({ grade, size = 'sm' }: { grade: TaskGrade; size?: 'sm' | 'lg' }) {
  const [from, to, text, glow] = LOOKS[grade]
  const isLarge = size === 'lg'
  return (
    <span
      className={cn(
        'inline-grid shrink-0 place-items-center font-semibold',
        isLarge ? 'min-w-14 rounded-control px-3 text-3xl' : 'min-w-5.5 rounded-[.3125rem] px-1 text-2xs leading-5',
      )}
      style={{
        background: `linear-gradient(135deg, ${from}, ${to} 70%)`,
        color: text,
        boxShadow: isLarge ? `0 0 12px ${glow}80, 0 0 32px ${glow}40` : `0 0 6px ${glow}40`,
        // Keeps white text readable on the light corner of the gradient.
        textShadow: text === '#ffffff' ? '0 0 2px rgb(0 0 0 / .6)' : undefined,
      }}
    >
      {grade}
    </span>
  )
}
