import { Check, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { readWholeNumber } from '@/core/text/readNumber'
import type { CloudPcSettings } from '@/services/ProjectsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { NumberField } from '@/ui/form/NumberField'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { formatIdleStop, formatRunningTasks } from './cloudPcTexts'
import { PcSection } from './PcSection'
import type { useCloudPc } from './useCloudPc'

interface CloudPcSettingsSectionsProps {
  cloudPc: ReturnType<typeof useCloudPc>
  settings: CloudPcSettings
  isDisabled: boolean
}

const IDLE_STOP_OPTIONS = [
  [3, '3 分钟（默认）', '短暂离开就关机，最省积分'],
  [5, '5 分钟', '上下文中等间隔的连续工作'],
  [10, '10 分钟', '边查资料边让云电脑保持在线'],
  [30, '30 分钟', '较长时间的连续工作，少一次开机等待'],
  [60, '1 小时', '长时间连续使用，关机次数更少'],
  [0, '不自动关机', '云电脑一直运行，按实际时长持续扣积分'],
] as const
const MAX_PARALLEL_TASKS = 20
const QUICK_CHOICES = [5, 10, MAX_PARALLEL_TASKS]

/** Settings for the automatic shutdown and for the number of parallel tasks. */
export function CloudPcSettingsSections({ cloudPc, settings, isDisabled }: CloudPcSettingsSectionsProps) {
  const { control, pc, isSaving, settingsError, unsureSetting } = cloudPc
  const { idleStopMinutes, maxConcurrency } = settings
  const [opened, setOpened] = useState<keyof CloudPcSettings>()
  const close = () => setOpened(undefined)
  const open = (field: keyof CloudPcSettings) => {
    control.clearErrors()
    setOpened(field)
  }
  const errorOf = (field: keyof CloudPcSettings) =>
    settingsError?.field === field && opened !== field ? settingsError.text : undefined
  const chooseIdleStop = async (minutes: number) => {
    close()
    const isChange = minutes !== idleStopMinutes || unsureSetting === 'idleStopMinutes'
    if (isChange && (await control.changeSetting('idleStopMinutes', minutes))) toast.success('已更新自动关机时间')
  }
  const row = { isSaving, isDisabled }
  const running = formatRunningTasks(pc?.runningTaskCount)
  return (
    <>
      <PcSection title="自动关机" aside="可自定义" className="md:pr-4">
        <SettingRow
          {...row}
          label="设置自动关机时间"
          value={formatIdleStop(idleStopMinutes)}
          note="有任务执行时不会关机；不自动关机会持续消耗积分"
          error={errorOf('idleStopMinutes')}
          onClick={() => open('idleStopMinutes')}
        />
      </PcSection>
      <PcSection title="任务并发数" aside="可自定义" className="md:pl-4">
        <SettingRow
          {...row}
          label="设置任务并发数"
          value={maxConcurrency ? `最多同时运行 ${maxConcurrency} 个任务` : undefined}
          note={running}
          error={errorOf('maxConcurrency')}
          onClick={() => open('maxConcurrency')}
        />
      </PcSection>
      <BottomSheet
        open={opened === 'idleStopMinutes'}
        onClose={close}
        title="自动关机时间"
        ariaLabel="选择自动关机时间"
        subtitle="空闲到点后自动关机；有任务执行时不会关机。"
      >
        <div role="radiogroup" aria-label="自动关机时间" className="grid gap-2">
          {IDLE_STOP_OPTIONS.map(([minutes, label, description]) => {
            const isChosen = minutes === Math.max(idleStopMinutes, 0)
            return (
              <button
                key={minutes}
                type="button"
                role="radio"
                aria-checked={isChosen}
                disabled={isSaving}
                onClick={() => void chooseIdleStop(minutes)}
                className={cn(
                  'ui-control flex min-h-row items-center gap-3 rounded-control border px-4 py-2.5 text-left',
                  isChosen ? 'border-primary-line bg-primary-soft' : 'border-transparent bg-fill hover:bg-fill-hover',
                )}
              >
                <span className="min-w-0 grow">
                  <span className={cn('block', isChosen && 'font-semibold')}>{label}</span>
                  <span className="block text-xs text-muted-foreground">{description}</span>
                </span>
                {isChosen && <Check size={20} aria-hidden className="shrink-0 text-primary" />}
              </button>
            )
          })}
        </div>
        <p className="pt-3 text-xs text-muted-foreground">当前：{formatIdleStop(idleStopMinutes)}</p>
      </BottomSheet>
      {opened === 'maxConcurrency' && maxConcurrency && (
        <ConcurrencySheet cloudPc={cloudPc} current={maxConcurrency} running={running} onClose={close} />
      )}
    </>
  )
}

interface SettingRowProps {
  label: string
  /** `undefined` while the value is loading. */
  value: string | undefined
  note: string
  error?: string
  isSaving: boolean
  isDisabled: boolean
  onClick: () => void
}

const SettingRow = ({ label, value, note, error, isSaving, isDisabled, onClick }: SettingRowProps) => (
  <>
    <button
      type="button"
      aria-label={`${label}，当前${value ?? '读取中…'}`}
      disabled={isSaving || isDisabled || !value}
      onClick={onClick}
      className="ui-control flex min-h-touch w-full items-center gap-2 rounded-control bg-fill px-3.5 py-1.5 text-left text-sm tabular-nums hover:bg-fill-hover md:min-h-control"
    >
      <span className="min-w-0 grow">{isSaving ? '保存中…' : (value ?? '读取中…')}</span>
      <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
    </button>
    <p className="pt-2 text-xs text-muted-foreground tabular-nums">{note}</p>
    {error && (
      <p role="alert" className="pt-1 text-xs text-destructive">
        {error}
      </p>
    )}
  </>
)

interface ConcurrencySheetProps {
  cloudPc: ReturnType<typeof useCloudPc>
  current: number
  running: string
  onClose: () => void
}

function ConcurrencySheet({ cloudPc, current, running, onClose }: ConcurrencySheetProps) {
  const { control, isSaving, settingsError, unsureSetting } = cloudPc
  const [text, setText] = useState(String(current))
  const count = readWholeNumber(text, 1, MAX_PARALLEL_TASKS)
  const isWrong = text.trim() !== '' && count === undefined
  const save = async () => {
    if (!(await control.changeSetting('maxConcurrency', count!))) return
    toast.success('已更新任务并发数')
    onClose()
  }
  return (
    <BottomSheet
      open
      isBusy={isSaving}
      onClose={onClose}
      title="任务并发数"
      ariaLabel="设置任务并发数"
      subtitle="这台云电脑最多同时运行多少个任务；已完成和排队的不占名额。"
      footer={
        <>
          <Button variant="outline" className="grow" disabled={isSaving} onClick={onClose}>
            取消
          </Button>
          <Button
            className="grow"
            busy={isSaving}
            disabled={count === undefined || (count === current && unsureSetting !== 'maxConcurrency')}
            onClick={() => void save()}
          >
            {isSaving ? '保存中…' : '保存'}
          </Button>
        </>
      }
    >
      <p className="pb-1.5 text-sm">快捷选择</p>
      <div className="flex gap-2">
        {QUICK_CHOICES.map((choice) => (
          <ChoiceChip key={choice} isChosen={choice === count} onClick={() => setText(String(choice))}>
            {choice} 个
          </ChoiceChip>
        ))}
      </div>
      <label className="block pt-4">
        <span className="block pb-1.5 text-sm">自定义（1~{MAX_PARALLEL_TASKS} 个整数）</span>
        <span className="flex items-center gap-2">
          <NumberField aria-label="自定义任务并发数" aria-invalid={isWrong} value={text} onChange={setText} />个
        </span>
      </label>
      {isWrong && <p className="pt-1 text-xs text-destructive">请输入 1~{MAX_PARALLEL_TASKS} 之间的整数</p>}
      <p className="pt-3 text-xs text-muted-foreground">
        {running}。调小上限不会中断已在运行的任务，只是暂时不再接新任务。
      </p>
      {settingsError?.field === 'maxConcurrency' && (
        <p role="alert" className="pt-2 text-sm text-destructive">
          {settingsError.text}
        </p>
      )}
    </BottomSheet>
  )
}
