import { Timer } from 'lucide-react'
import { useElapsedText } from '@/chat/cards/useElapsedText'
import { usePageActivity } from '@/core/activity/PageActivity'
import { Button } from '@/ui/form/Button'
import { Surface } from '@/ui/overlays/Surface'
import type { RecordSelection } from '../data/viewData'
import { DATASET_ICONS } from '../records/datasetIcons'
import { CARE_TIMER_KINDS, timedMinutes, useBabyTimer } from './babyTimer'

interface BabyCareTimerProps {
  /** The id of the user whose timer is stored. Undefined in a preview or while the user tries out a template. */
  scope?: string
  available: readonly string[]
  /** Opens the record's editor. The timer keeps running until the record is saved. */
  onFinish: (selection: RecordSelection) => void
}

export function BabyCareTimer({ scope, available, onFinish }: BabyCareTimerProps) {
  const { visible } = usePageActivity()
  const { timer, start: begin, finish, end } = useBabyTimer(scope)
  const start = timer && new Date(timer.startedAt).toISOString()
  const elapsed = useElapsedText({ start, running: !!timer && visible })
  const kinds = CARE_TIMER_KINDS.filter(({ datasetId }) => available.includes(datasetId))
  const running = CARE_TIMER_KINDS.find(({ datasetId }) => datasetId === timer?.datasetId)
  if (!kinds.length) return null

  const fillIn = () => {
    const finished = finish()
    if (!finished) return
    const { datasetId, startedAt, recordId } = finished
    onFinish({
      datasetId,
      newId: recordId,
      initialValues: { occurred_at: new Date(startedAt).toISOString(), minutes: timedMinutes(finished, Date.now()) },
      onSaved: () => end(startedAt),
    })
  }
  const HeadIcon = DATASET_ICONS[timer?.datasetId ?? ''] ?? Timer
  return (
    <Surface as="section" aria-label="计时记录" className="grid gap-3 rounded-card p-card">
      <header className="flex items-center gap-2 text-sm">
        <HeadIcon size={18} strokeWidth={1.75} aria-hidden className="text-muted-foreground" />
        <h3 className="grow font-semibold">{running ? `${running.label}计时` : '计时记录'}</h3>
        {running && (
          <span className="flex items-center gap-1.5 text-xs text-primary">
            <i className="size-1.5 animate-breathe rounded-full bg-primary" />
            计时中
          </span>
        )}
      </header>
      {timer && start ? (
        <>
          <p role="timer" aria-label="已计时" className="text-3xl text-primary tabular-nums">
            {elapsed}
          </p>
          <div className="grid grid-cols-2 gap-2">
            <Button variant="outline" onClick={() => end(timer.startedAt)}>
              取消计时
            </Button>
            <Button variant="secondary" disabled={!available.includes(timer.datasetId)} onClick={fillIn}>
              结束并填写
            </Button>
          </div>
        </>
      ) : (
        <>
          <p className="text-xs text-muted-foreground">开始后锁屏也能继续计时，结束后再补记录。</p>
          <div className="grid auto-cols-fr grid-flow-col gap-2">
            {kinds.map(({ datasetId, label }) => {
              const Icon = DATASET_ICONS[datasetId] ?? Timer
              return (
                <Button key={datasetId} variant="outline" className="px-2 font-normal" onClick={() => begin(datasetId)}>
                  <Icon size={16} aria-hidden />
                  {label}
                </Button>
              )
            })}
          </div>
        </>
      )}
    </Surface>
  )
}
