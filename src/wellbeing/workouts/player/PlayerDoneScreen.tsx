import { formatDurationClock } from '@/core/text/dateTexts'
import { Button } from '@/ui/form/Button'

interface PlayerDoneScreenProps {
  title: string
  elapsed: number
  done: number
  total: number
  isRecording: boolean
  onAgain: () => void
  onExit: () => void
}

export const PlayerDoneScreen = ({ title, elapsed, done, total, isRecording, ...on }: PlayerDoneScreenProps) => (
  <section className="m-auto grid w-full max-w-88 gap-8 px-6 text-center">
    <h1 className="text-3xl font-semibold">{title}</h1>
    <dl className="grid grid-cols-2 text-sm text-white/78">
      {[
        ['总用时', formatDurationClock(elapsed)],
        ['完成动作', `${done}/${total}`],
      ].map(([name, value]) => (
        <div key={name} className="flex flex-col-reverse gap-1">
          <dt>{name}</dt>
          <dd className="text-2xl text-white tabular-nums">{value}</dd>
        </div>
      ))}
    </dl>
    <div className="flex gap-3 *:flex-1">
      <Button variant="secondary" size="lg" onClick={on.onAgain}>
        再来一次
      </Button>
      <Button size="lg" busy={isRecording} onClick={on.onExit}>
        {isRecording ? '保存中...' : '完成'}
      </Button>
    </div>
  </section>
)
