import { useEffect, useState } from 'react'
import { VoiceGuide } from './VoiceGuide'

/** A voice for as long as the player stands that asked for it. */
export function useVoiceGuidance(): VoiceGuide {
  const [voice] = useState(() => new VoiceGuide())
  useEffect(() => voice.cancel, [voice])
  return voice
}
