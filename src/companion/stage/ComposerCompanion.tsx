import { useEffect, useRef, useState, useSyncExternalStore, type CSSProperties } from 'react'
import { useCompanionCharacter } from '../companionPreferences'
import { COMPANIONS } from '../companions'
import { useCompanionVisibility } from '../useCompanionVisibility'
import { useDataSaving } from '../useDataSaving'
import { Choreography } from './Choreography'
import { motionPlan, riseMs, type CompanionMotion } from './motions'
import { LeaningFigure, LyingFigure } from './PerchedFigure'
import { useEngagement } from './useEngagement'
import { useFeedback } from './useFeedback'
import { useFreeHeight } from './useFreeHeight'
import { useIsCompanionHere } from './useIsCompanionHere'
import { useSpeech } from './useSpeech'
import { useWelcome, type Welcome } from './useWelcome'
import './motions.css'
import './stage.css'

export interface ComposerCompanionProps {
  /** The motion that fits what happens in the chat. Undefined while the chat waits for the user. */
  action?: CompanionMotion
  /** A new value plays the motion of the same `action` again. */
  cueId?: string
  /** What the companion says when the user opens this conversation or page for the first time. */
  welcome?: Welcome
  /** Called when the companion is tapped. */
  onOpenInspiration?: () => void
}

const CLAUSES = /[^，。？！；]+[，。？！；]*/g

/** Moves the speech bubble above the attachments and quotes that may be shown above the input field. */
function liftBubble(bubble: HTMLElement | null): (() => void) | undefined {
  const row = bubble?.closest('[data-chat-dock-input]')
  const composer = row?.parentElement
  if (!composer) return undefined
  const sizes = new ResizeObserver(() => {
    const height = row!.getBoundingClientRect().top - composer.getBoundingClientRect().top
    bubble!.style.setProperty('--lift', `${height}px`)
  })
  sizes.observe(composer)
  return () => sizes.disconnect()
}

/** The user's companion, lying on the upper edge of its parent element, a composer. */
export function ComposerCompanion({ action: chatAction, cueId, welcome, onOpenInspiration }: ComposerCompanionProps) {
  const view = useRef<HTMLDivElement>(null)
  const id = useCompanionCharacter()
  const { visible, reduced } = useCompanionVisibility(view)
  const [dock, setDock] = useState<Element | null>(null)
  const isEngaged = useEngagement(dock)
  const isHere = useIsCompanionHere(visible, isEngaged)
  const speech = useSpeech(isHere)
  const isSaving = useDataSaving()
  const canMove = isHere && !reduced && !isSaving
  // The companion doesn't interrupt a recording.
  useWelcome(chatAction === 'listen' ? undefined : welcome, dock, isHere)

  // While a reply arrives, the companion writes. All companions except the default one wave before that.
  const chatMotion = chatAction === 'reply' && id !== 'lanxi' ? 'answer' : chatAction
  const action = speech && !speech.isLeaving && chatAction !== 'listen' ? 'speak' : chatMotion
  const [choreography] = useState(() => new Choreography())
  const scene = useSyncExternalStore(choreography.subscribe, choreography.current)
  useEffect(() => {
    const cueKey = action && `${id}:${action}:${action === 'speak' ? speech?.id : cueId}`
    const isPassing = action === 'speak' && action !== chatMotion
    choreography.follow({ canMove, isWanted: isEngaged, motion: action, cueKey, isPassing, riseMs: riseMs(id) })
  }, [choreography, canMove, isEngaged, action, chatMotion, cueId, id, speech?.id])
  useEffect(() => () => choreography.stop(), [choreography])
  useFeedback({ isHere, action, react: choreography.react })

  const isUp = canMove
    ? scene.phase === 'rising' || scene.phase === 'stand'
    : isHere && (isEngaged || action !== undefined)
  const motion = canMove ? scene.motion : undefined
  const held = action && motionPlan(action)
  const pose = motion ? motionPlan(motion).pose : (((canMove && held?.after) || held?.pose) ?? 'lean')

  const isGrowing = chatAction === 'think' || chatAction === 'reply'
  const free = useFreeHeight({ stage: view, dock, isHere, isUp, isGrowing })

  return (
    <div
      ref={(element) => {
        view.current = element
        setDock(element?.closest('[data-chat-dock]') ?? null)
      }}
      data-companion={id}
      data-away={!isHere || undefined}
      data-up={isUp || undefined}
      data-still={!canMove || undefined}
      data-motion={motion ?? (scene.phase === 'rising' ? 'rise' : undefined)}
      style={{ '--free': free, '--motion-ms': `${(motion && motionPlan(motion).ms) ?? 4_000}ms` } as CSSProperties}
      {...(speech && { role: 'group', 'aria-label': '角色互动' })}
      className="companion-stage"
    >
      {speech && (
        <p
          key={speech.id}
          ref={liftBubble}
          role="status"
          data-surface="raised"
          data-leaving={speech.isLeaving || undefined}
          className="companion-says"
        >
          {speech.text.match(CLAUSES)?.map((clause, at) => (
            <span key={at}>{clause}</span>
          ))}
        </p>
      )}
      <div className="companion-window">
        <LyingFigure id={id} />
        <div className="companion-riser">
          <LeaningFigure id={id} pose={pose} />
        </div>
      </div>
      {isHere && onOpenInspiration && (
        <button
          type="button"
          aria-label={`灵感：让${COMPANIONS[id].name}来指引你`}
          aria-haspopup="dialog"
          // Otherwise a long press would also reach the composer, which would start to record a voice message.
          onPointerDown={(event) => event.stopPropagation()}
          onClick={onOpenInspiration}
          className="companion-press"
        />
      )}
    </div>
  )
}
