import { useEffect, useState } from 'react'
import { VoiceGuide } from './VoiceGuide'

/** A voice that stops when the component unmounts. */
export function useVoiceGuidance(): VoiceGuide {
  const [voice] = useState(() => new VoiceGuide())
  useEffect(() => voice.cancel, [voice])
  return voice
}
