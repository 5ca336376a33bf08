/*
 * Offers the guidance voices in a bottom sheet. The parent holds both the open state and the
 * chosen voice.
 */
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { GuidanceVoice } from '../MindfulnessApi'
import { ChoiceRows } from './ChoiceRows'

const TITLE = '选择引导音色'

interface GuidanceVoiceSheetProps {
  open: boolean
  onClose: () => void
  voices: readonly GuidanceVoice[]
  voiceId: string
  onChoose: (id: string) => void
}

export const GuidanceVoiceSheet = ({ open, onClose, voices, voiceId, onChoose }: GuidanceVoiceSheetProps) => (
  <BottomSheet open={open} onClose={onClose} title={TITLE}>
    <ChoiceRows
      label={TITLE}
      options={voices}
      chosenId={voiceId}
      onChoose={(id) => {
        // The sheet reports the choice first and then asks the parent to close it, also when the
        // current voice is pressed.
        onChoose(id)
        onClose()
      }}
    />
  </BottomSheet>
)
