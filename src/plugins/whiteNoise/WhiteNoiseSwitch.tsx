import { AudioWaveform, SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { QuickButton } from '@/ui/form/QuickButton'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { usePluginOn } from '../core/usePluginOn'
import { useWhiteNoiseEngine } from './engine/whiteNoiseEngine'
import { hasSelection, useWhiteNoiseStore } from './useWhiteNoiseStore'

const WhiteNoiseSheet = lazySheet(async () => (await import('./WhiteNoiseSheet')).WhiteNoiseSheet)

interface WhiteNoiseSwitchProps {
  /** Whether the timer or exercise is running. If so, switching the sound on also plays it at once. */
  isRunning: boolean
  /** Uses the action ("turn off") as the accessible name instead of the current state. */
  isNamedByPress?: boolean
}

/** Switches background sound for a timer or an exercise on and off. */
export function WhiteNoiseSwitch({ isRunning, isNamedByPress }: WhiteNoiseSwitchProps) {
  useWhiteNoiseEngine()
  const isOn = useWhiteNoiseStore(({ enabled }) => enabled)
  const [isSheetOpen, setSheetOpen] = useState(false)
  const isOffered = usePluginOn('white-noise')
  const toggle = () => {
    const { sounds, isPlaying, setEnabled, play } = useWhiteNoiseStore.getState()
    if (!isOn && !hasSelection(sounds)) {
      toast.info('请先选择至少一个声音')
      setSheetOpen(true)
      return
    }
    setEnabled(!isOn)
    if (!isOn && isRunning && !isPlaying) play()
  }
  if (!isOffered) return null
  return (
    <>
      <QuickButton
        icon={<AudioWaveform aria-hidden />}
        isOn={isOn}
        aria-label={isNamedByPress ? (isOn ? '关闭白噪音' : '开启白噪音') : undefined}
        onClick={toggle}
      >
        白噪音 {isOn ? '开' : '关'}
      </QuickButton>
      <QuickButton
        icon={<SlidersHorizontal aria-hidden />}
        aria-label="白噪音设置"
        aria-haspopup="dialog"
        onClick={() => setSheetOpen(true)}
      >
        设置
      </QuickButton>
      {isSheetOpen && <WhiteNoiseSheet onClose={() => setSheetOpen(false)} />}
    </>
  )
}
