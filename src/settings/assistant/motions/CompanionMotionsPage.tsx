import { Check, Play, RotateCcw, Square } from 'lucide-react'
import { useRef, useState } from 'react'
import { CompanionPortrait } from '@/companion/CompanionPortrait'
import { useCompanionCharacter } from '@/companion/companionPreferences'
import { COMPANION_IDS, COMPANIONS, type CompanionId } from '@/companion/companions'
import { SettingsFrame } from '@/settings/SettingsFrame'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import { CompanionMotionPreview } from './CompanionMotionPreview'
import { motionsOf, type MotionKey } from './motionList'

const CHOICE = 'ui-control relative rounded-control border'
const lookOf = (isChosen: boolean) =>
  isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover'

/** Previews all motions of all companions. The user's chosen companion doesn't change. */
export function CompanionMotionsPage() {
  const own = useCompanionCharacter()
  const [shown, setShown] = useState<CompanionId>()
  const [chosen, setChosen] = useState<MotionKey>('idle')
  const [isPlaying, setIsPlaying] = useState(false)
  const [turn, setTurn] = useState(0)
  const stage = useRef<HTMLElement>(null)

  const id = shown ?? own
  const motions = motionsOf(id)
  // Some motions only exist for the default companion. For the others the idle motion is shown instead.
  const motion = motions.find(({ key }) => key === chosen) ?? motions.find(({ key }) => key === 'idle')!

  const play = (key: MotionKey) => {
    setChosen(key)
    setIsPlaying(true)
    setTurn(turn + 1)
    stage.current?.scrollIntoView({ block: 'nearest' })
  }

  return (
    <SettingsFrame title="角色动作预览" fallbackPath="/assistant-settings" className="@container">
      <Surface as="section" aria-label="选择预览角色" className="rounded-card p-3">
        <div className="grid grid-cols-4 gap-2 @xl:grid-cols-7">
          {COMPANION_IDS.map((each) => (
            <button
              key={each}
              type="button"
              aria-pressed={each === id}
              onClick={() => {
                setShown(each)
                play(motion.key)
              }}
              className={cn(CHOICE, lookOf(each === id), 'grid justify-items-center gap-1.5 px-1 py-2.5 text-xs')}
            >
              <CompanionPortrait id={each} className="size-11" />
              {COMPANIONS[each].name}
              {each === id && <Check size={14} aria-hidden className="absolute top-1.5 right-1.5 text-primary" />}
            </button>
          ))}
        </div>
      </Surface>
      <div className="grid items-start gap-4 @2xl:grid-cols-2">
        <Surface
          as="section"
          ref={stage}
          aria-label="动作播放区"
          className="scroll-mt-4 rounded-card p-card @2xl:sticky @2xl:top-2"
        >
          <CompanionMotionPreview key={`${id} ${turn}`} id={id} motion={isPlaying ? motion.key : undefined} />
          <p aria-live="polite" className="mt-4 text-center text-sm text-muted-foreground">
            {COMPANIONS[id].name} · {motion.label}
          </p>
          <div className="mt-3 flex justify-center gap-3">
            <Button onClick={() => play(motion.key)}>
              {isPlaying ? <RotateCcw size={16} aria-hidden /> : <Play size={16} aria-hidden />}
              {isPlaying ? '重播' : '播放'}
            </Button>
            <Button variant="secondary" disabled={!isPlaying} onClick={() => setIsPlaying(false)}>
              <Square size={14} aria-hidden />
              停止
            </Button>
          </div>
        </Surface>
        <Surface as="section" aria-label="角色动作" className="rounded-card p-card">
          <h2 className="mb-3 font-semibold">选择动作</h2>
          <div className="grid grid-cols-2 gap-2 @xl:grid-cols-3 @2xl:grid-cols-2">
            {motions.map(({ key, label, hint }) => {
              const isChosen = key === motion.key
              const Icon = isChosen ? Check : Play
              return (
                <button
                  key={key}
                  type="button"
                  aria-pressed={isChosen}
                  onClick={() => play(key)}
                  className={cn(
                    CHOICE,
                    lookOf(isChosen),
                    'flex min-h-row items-center gap-2 px-3 py-2 text-left text-sm',
                  )}
                >
                  <span className="min-w-0 grow">
                    <span className={cn('block', isChosen && 'font-semibold')}>{label}</span>
                    <span className="block text-xs text-muted-foreground">{hint}</span>
                  </span>
                  <Icon
                    size={16}
                    aria-hidden
                    className={cn('shrink-0', isChosen ? 'text-primary' : 'text-muted-foreground')}
                  />
                </button>
              )
            })}
          </div>
          <p className="mt-3 text-xs text-muted-foreground">预览遵循系统减少动态效果和页面可见性设置。</p>
        </Surface>
      </div>
    </SettingsFrame>
  )
}
