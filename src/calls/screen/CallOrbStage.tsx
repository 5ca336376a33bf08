import { useState } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import { CallStore, type CallState } from '../call/CallStore'
import { OrbCanvas } from '../orb/OrbCanvas'
import type { OrbState } from '../orb/orbPresets'
import { selectCallVisual, useDisplayedCallVisual } from './callVisual'

const ORB = { density: 2.2, ink: '#a78bfa' }
/** The patterns that don't react to a voice. */
const STATES = ['connecting', 'solving', 'working'] as const

function selectVoice({ status, speakerOn, isAssistantSpeaking, voiceLevels, muted }: CallState) {
  if (status !== 'calling') return { isReplying: false, level: 0 }
  const isReplying = speakerOn && (isAssistantSpeaking || voiceLevels.playback > 0)
  return { isReplying, level: isReplying ? voiceLevels.playback : muted ? 0 : voiceLevels.microphone }
}

/** The orb with a short status text below it. */
export function CallOrbStage() {
  const [isStill] = useState(prefersReducedMotion)
  const visual = useStore(CallStore, useShallow(selectCallVisual))
  const shown = useDisplayedCallVisual(visual, isStill)
  const { isReplying, level } = useStore(CallStore, useShallow(selectVoice))
  const isEnded = visual.state === 'ended'
  const isReplyShown = shown.state === 'weaving' || isReplying
  // While the orb fades out, it keeps its last pattern.
  const [lastReply, setLastReply] = useState(isReplyShown)
  if (!isEnded && lastReply !== isReplyShown) setLastReply(isReplyShown)
  const hasVoice = shown.state === 'listening' || shown.state === 'weaving'
  return (
    <>
      <div data-call-orb-stage data-ended={isEnded || undefined} className="call-stage">
        <CallTide />
        <div className="call-layer" data-shown={hasVoice || undefined}>
          <CallVoiceOrb active={hasVoice && !isEnded} level={isStill ? 0 : level} replying={lastReply} />
        </div>
        {STATES.map((state) => (
          <Layer key={state} state={state} isShown={shown.state === state} isActive={!isEnded} />
        ))}
      </div>
      <p role="status" className="call-label">
        {isEnded ? '' : shown.label}
      </p>
    </>
  )
}

interface CallVoiceOrbProps {
  active: boolean
  /** The volume of the current speaker, from 0 to 1. */
  level: number
  replying: boolean
}

/** The orb while someone speaks. It grows with the volume. The user and the assistant have different patterns. */
const CallVoiceOrb = ({ active, level, replying }: CallVoiceOrbProps) => (
  <div
    data-call-voice-orb
    className="absolute inset-0 transition-[transform,filter] duration-base"
    style={{ transform: `scale(${1 + 0.14 * level})`, filter: `brightness(${1 + 0.28 * level})` }}
  >
    <Layer state="listening" isShown={!replying} isActive={active} />
    <Layer state="weaving" isShown={replying} isActive={active} />
  </div>
)

const Layer = ({ state, isShown, isActive }: { state: OrbState; isShown: boolean; isActive: boolean }) => (
  <div className="call-layer" data-shown={isShown || undefined}>
    <OrbCanvas state={state} active={isShown && isActive} {...ORB} />
  </div>
)

/** The glass ball behind the patterns. */
const CallTide = () => (
  <svg viewBox="-140 -140 280 280" aria-hidden className="call-tide">
    <defs>
      <radialGradient id="call-rim">
        <stop offset=".5" stopColor="var(--primary)" stopOpacity="0" />
        <stop offset=".62" stopColor="var(--primary)" stopOpacity=".3" />
        <stop offset=".74" stopColor="var(--primary)" stopOpacity=".1" />
        <stop offset="1" stopColor="var(--primary)" stopOpacity="0" />
      </radialGradient>
      <linearGradient id="call-deep" x2="0" y2="1">
        <stop stopColor="var(--primary)" stopOpacity=".36" />
        <stop offset="1" stopColor="var(--primary)" stopOpacity=".04" />
      </linearGradient>
      <clipPath id="call-ball">
        <circle r="88" />
      </clipPath>
    </defs>
    <circle r="140" fill="url(#call-rim)" />
    <circle r="88" fill="var(--background)" fillOpacity=".72" />
    <g clipPath="url(#call-ball)" fill="url(#call-deep)">
      <path d="M-90 8C-66-6-42-6-18 8S30 22 54 8S80-2 92 0V90H-90z" opacity=".55" />
      <path d="M-90 26C-70 38-46 40-22 28S26 10 50 20S80 32 92 26V90H-90z" />
    </g>
  </svg>
)
