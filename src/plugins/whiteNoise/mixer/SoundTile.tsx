/*
 * Shows one sound as a toggle button, with a volume slider while it is selected. Both write
 * straight to the store, and the tile is drawn from what the store then holds.
 */
import { cn } from '@/ui/cn'
import { Slider } from '@/ui/pickers/Slider'
import type { WhiteNoiseSound } from '../sounds/catalogue'
import { useWhiteNoiseStore } from '../useWhiteNoiseStore'
import { SoundIcon } from './SoundIcon'
import { percentText } from './WhiteNoisePlayBar'

/** A button that switches a sound on or off. The space for its volume slider is always reserved. */
export function SoundTile({ sound: { id, label } }: { sound: WhiteNoiseSound }) {
  // The store needs an entry for this sound even when it is not selected, otherwise reading it
  // would throw.
  const isOn = useWhiteNoiseStore(({ sounds }) => sounds[id]!.isSelected)
  const volume = useWhiteNoiseStore(({ sounds }) => sounds[id]!.volume)
  const { toggleSound, setSoundVolume } = useWhiteNoiseStore.getState()
  // The slider lies beside the button in the markup, not inside it, so moving it doesn't toggle
  // the sound. Its height (`h-9`) equals the button's bottom padding (`pb-9`), so change both
  // together.
  return (
    <div
      className={cn(
        'relative min-w-0 rounded-control text-xs',
        isOn ? 'bg-primary-soft shadow-[inset_0_0_0_1px_var(--primary-line)]' : 'bg-fill hover:bg-fill-hover',
      )}
    >
      <button
        type="button"
        aria-pressed={isOn}
        aria-label={label}
        title={label}
        onClick={() => toggleSound(id)}
        className={cn(
          'grid w-full justify-items-center gap-1.5 rounded-[inherit] px-1.5 pt-3 pb-9 transition-transform duration-fast',
          !isOn && '*:translate-y-2',
        )}
      >
        <SoundIcon id={id} className={cn('size-5', isOn ? 'text-primary' : 'text-muted-foreground')} />
        <span className="max-w-full truncate">{label}</span>
      </button>
      {isOn && (
        <Slider
          value={volume}
          max={1}
          step={0.05}
          labels={[`${label}音量`]}
          describe={percentText}
          onChange={([next]) => setSoundVolume(id, next!)}
          className="absolute inset-x-1.5 bottom-0 h-9 w-auto md:inset-x-4"
        />
      )}
    </div>
  )
}
