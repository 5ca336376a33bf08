/*
 * Shows the global volume and the button that plays or pauses the current mix. Both values come
 * from the store and go back through its actions, so the bar keeps no state of its own. Whether
 * there is anything to play is passed in by the parent, which already follows the selection.
 */
import { Pause, Play, Volume2 } from 'lucide-react'
import { toast } from 'sonner'
import { Button } from '@/ui/form/Button'
import { Slider } from '@/ui/pickers/Slider'
import { useWhiteNoiseStore } from '../useWhiteNoiseStore'

/**
 * Rounding hides floating-point remainders: 0.55 * 100 is slightly more than 55 but shows as 55%.
 * The slider's description and the visible text share this format.
 */
export const percentText = (volume: number): string => `${Math.round(volume * 100)}%`

export function WhiteNoisePlayBar({ hasSounds }: { hasSounds: boolean }) {
  const volume = useWhiteNoiseStore(({ globalVolume }) => globalVolume)
  const isPlaying = useWhiteNoiseStore((store) => store.isPlaying)
  const { setGlobalVolume, togglePlay } = useWhiteNoiseStore.getState()
  // The icon shows what a click will do, not the current state.
  const Icon = isPlaying ? Pause : Play
  return (
    <div
      data-keep-clear="edge"
      className="flex shrink-0 items-center gap-3 border-t border-border py-3 md:pt-4 md:pb-5"
    >
      <Volume2 className="size-5 shrink-0 text-muted-foreground" aria-hidden />
      <Slider
        value={volume}
        max={1}
        step={0.05}
        labels={['全局音量']}
        describe={percentText}
        onChange={([next]) => setGlobalVolume(next!)}
        className="grow"
      />
      <span className="w-10 shrink-0 text-right text-sm text-muted-foreground tabular-nums">{percentText(volume)}</span>
      <Button
        className="min-w-26"
        disabled={!hasSounds}
        onClick={() => (hasSounds ? togglePlay() : toast.info('请先选择至少一个声音'))}
      >
        <Icon className="size-4" aria-hidden />
        {isPlaying ? '暂停' : '播放'}
      </Button>
    </div>
  )
}
