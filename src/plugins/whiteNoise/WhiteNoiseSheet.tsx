import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { WhiteNoiseMixer } from './mixer/WhiteNoiseMixer'

/** The mixer as a sheet, opened from the focus timer or an exercise. */
export const WhiteNoiseSheet = ({ onClose }: { onClose: () => void }) => (
  <BottomSheet
    open
    onClose={onClose}
    title="白噪音设置"
    className="max-desktop:h-[85dvh] max-desktop:max-h-[85dvh]"
    contentClassName="flex flex-col overflow-hidden pb-0 [--gutter:1.25rem]"
  >
    <WhiteNoiseMixer />
  </BottomSheet>
)
