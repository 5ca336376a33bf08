import { Pause } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import type { RunStatus } from '../run/PracticeRun'

interface PracticeButtonsProps {
  status: RunStatus
  run: Record<'start' | 'pause' | 'stop' | 'again', () => void>
  /** Called instead of `run.start` if the page has to do more at the start. */
  onStart?: () => void
}

/** Starts, pauses and ends an exercise. During the exercise no button has the accent colour, so the ring stands out. */
export function PracticeButtons({ status, run, onStart = run.start }: PracticeButtonsProps) {
  if (status === 'idle' || status === 'completed')
    return (
      <Button className="w-34" onClick={status === 'idle' ? onStart : run.again}>
        {status === 'idle' ? '开始' : '再来一次'}
      </Button>
    )
  return (
    <div className="flex gap-3">
      <Button variant="secondary" className="w-34" onClick={status === 'running' ? run.pause : run.start}>
        {status === 'running' && <Pause size={16} aria-hidden />}
        {status === 'running' ? '暂停' : '继续'}
      </Button>
      <Button variant="destructive" className="w-34" onClick={run.stop}>
        结束
      </Button>
    </div>
  )
}
