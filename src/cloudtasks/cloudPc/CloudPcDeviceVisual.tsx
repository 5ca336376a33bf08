import { Download, PowerOff, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { VelmorineCloudPc } from '@/ui/icons/brandIcons'
import type { CloudPcVisualMode } from './cloudPcTexts'
import './cloudPc.css'

const PC = <VelmorineCloudPc size={40} tone="mono" />
const GLYPHS: Partial<Record<CloudPcVisualMode, ReactNode>> = {
  booting: PC,
  restarting: PC,
  updating: <Download size={32} />,
  'shutting-down': <PowerOff size={32} />,
  error: <TriangleAlert size={32} />,
  unprovisioned: PC,
}
const BUSY: readonly CloudPcVisualMode[] = ['booting', 'restarting', 'updating', 'shutting-down']

interface CloudPcDeviceVisualProps {
  mode: CloudPcVisualMode
  /** The page isn't visible: the animation is paused. */
  isResting: boolean
}

/** A small drawing of the PC. The colour and animation of its screen show the state. */
export const CloudPcDeviceVisual = ({ mode, isResting }: CloudPcDeviceVisualProps) => (
  <div aria-hidden data-visual={mode} data-resting={isResting || undefined} className="cloud-pc">
    <div className="cloud-pc-frame">
      <div className="cloud-pc-screen">
        {mode === 'running' && <Rain />}
        {GLYPHS[mode]}
        {BUSY.includes(mode) && <span className="cloud-pc-progress" />}
      </div>
    </div>
    <i className="cloud-pc-neck" />
    <i className="cloud-pc-foot" />
    <i className="cloud-pc-light" />
  </div>
)

const LETTERS = Array.from('01アイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホ')
const COLUMNS = Array.from({ length: 10 }, (_, column) => ({
  text: Array.from({ length: 16 }, (_letter, at) => LETTERS[(7 * column + at) % LETTERS.length]).join(''),
  style: {
    animationDelay: `${-(column % 5) * 0.6}s`,
    animationDuration: `${2.4 + (column % 4) * 0.55}s`,
    opacity: 0.35 + ((3 * column) % 5) * 0.13,
    // The position of the column if animations are disabled.
    translate: `0 ${-((column * 5) % 9) / 2 - 2}rem`,
  },
}))

const Rain = () => (
  <div className="cloud-pc-rain">
    {COLUMNS.map(({ text, style }) => (
      <i key={text} style={style}>
        {text}
      </i>
    ))}
  </div>
)
