import { Play } from 'lucide-react'
import { useElapsedText } from '@/chat/cards/useElapsedText'
import { formatClockTime } from '@/core/text/dateTexts'
import type { WorkspaceBlock } from '@/services/workspaceRecords'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { Surface } from '@/ui/overlays/Surface'
import { formatAmount } from '../records/recordTexts'
import { parseFieldLabel } from '../spec/parseFieldLabel'
import { BlockNotice } from './BlockNotice'
import { quickValues } from './quickRecords'
import { startTimer, stopTimer, useRunningTimers } from './runningTimers'
import { SectionHeading } from './SectionHeading'
import type { DatasetRecords } from './useDatasetRecords'

export function TimerBlock({ block, records }: { block: WorkspaceBlock; records: DatasetRecords }) {
  const { numberField, dataset, disabled, today } = records
  // In a template or preview, the timer has its own key. Otherwise it could stop a timer of the real workspace.
  const key = `${records.isLocal ? 'trial:' : ''}${dataset.id}:${block.id}`
  const timer = useRunningTimers((timers) => timers[key])
  const start = timer && new Date(timer.startedAt)
  const saving = useBusy()
  const elapsed = useElapsedText({ start: start?.toISOString(), running: !!timer })
  if (!numberField)
    return (
      <section>
        <SectionHeading title={block.title} />
        <BlockNotice title="这个数据集没有数字字段，无法保存时长。" />
      </section>
    )
  const unit = parseFieldLabel(numberField.label).unit ?? '分钟'
  const end = async () => {
    if (!timer || !start) return
    const amount = Math.max(1, Math.round((Date.now() - timer.startedAt) / 60_000))
    const values = quickValues(records, { title: block.title, amount, moment: start })
    // If saving fails, the timer keeps running, so that the measured time isn't lost.
    if (await records.quickAdd(timer.recordId, values)) stopTimer(key)
  }
  return (
    <section aria-label={block.title}>
      <SectionHeading title={block.title} meta={`今天 ${today ? formatAmount(today.sum) : '—'} ${unit}`} />
      <Surface className="flex flex-wrap items-center justify-between gap-x-4 gap-y-3 rounded-card p-card">
        <div>
          <p role="timer" aria-label={`${block.title}计时`} className="text-3xl tabular-nums">
            {elapsed ?? '00:00'}
          </p>
          <p className="text-xs text-muted-foreground">
            {start ? `开始于 ${formatClockTime(start)}` : '本机计时，结束后才写入记录'}
          </p>
        </div>
        {timer ? (
          <div className="flex gap-2">
            {/* Disabled during the save: otherwise the record would be created although the user discarded it. */}
            <Button variant="ghost" disabled={saving.isBusy} onClick={() => stopTimer(key)}>
              放弃
            </Button>
            <Button variant="secondary" disabled={disabled} onClick={() => void saving.run(end)}>
              结束并保存
            </Button>
          </div>
        ) : (
          <Button variant="secondary" disabled={disabled} onClick={() => startTimer(key)}>
            <Play size={16} aria-hidden />
            开始计时
          </Button>
        )}
      </Surface>
    </section>
  )
}
