import { BookOpen, LogOut, Music, Pencil, Volume2, VolumeX, type LucideIcon } from 'lucide-react'
import { cn } from '@/ui/cn'
import type { RunState, WorkoutRun } from './WorkoutRun'

interface PlayerSideButtonsProps {
  run: WorkoutRun
  state: RunState
  isUnderWay: boolean
  /** Undefined if the step has no instructions. */
  onGuide?: () => void
  onEdit: () => void
  onExit: () => void
}

export function PlayerSideButtons({ run, state, isUnderWay, onGuide, onEdit, onExit }: PlayerSideButtonsProps) {
  const { isVoiceOn, isMusicOn, plan } = state
  return (
    <div
      className={cn(
        'absolute right-2 z-1 grid gap-3 tablet:right-5 [@media(max-height:560px)]:grid-flow-col',
        isUnderWay ? 'top-[calc(var(--safe-area-top)+4.5rem)] tablet:top-21' : 'top-[calc(var(--safe-area-top)+1rem)]',
      )}
    >
      {onGuide && <SideButton icon={BookOpen} label="讲解" onClick={onGuide} />}
      <SideButton icon={Pencil} label="编辑" onClick={onEdit} />
      <SideButton
        icon={isVoiceOn ? Volume2 : VolumeX}
        label={isVoiceOn ? '语音' : '静音'}
        name="语音"
        isOn={isVoiceOn}
        onClick={run.toggleVoice}
      />
      {plan.music?.url && (
        <SideButton
          icon={isMusicOn ? Music : VolumeX}
          label={isMusicOn ? '音乐' : '静音'}
          name="音乐"
          isOn={isMusicOn}
          onClick={run.toggleMusic}
        />
      )}
      <SideButton icon={LogOut} label="退出" onClick={onExit} />
    </div>
  )
}

interface SideButtonProps {
  icon: LucideIcon
  label: string
  /** The accessible name of a switch, whose visible label changes with its state. */
  name?: string
  isOn?: boolean
  onClick: () => void
}

const SideButton = ({ icon: Icon, label, name, isOn, onClick }: SideButtonProps) => (
  <button
    type="button"
    aria-label={name}
    aria-pressed={isOn}
    onClick={onClick}
    className="group grid min-w-14 justify-items-center gap-1 text-2xs"
  >
    <span className="grid size-10 place-items-center rounded-full bg-muted/80 group-hover:bg-muted">
      <Icon size={20} aria-hidden />
    </span>
    {/* A dark background, because many videos have a white wall behind the text. */}
    <span className="rounded-full bg-black/60 px-1.5">{label}</span>
  </button>
)
