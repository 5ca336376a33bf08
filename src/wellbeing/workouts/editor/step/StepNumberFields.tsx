import type { ReactNode } from 'react'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { ClampedNumberField } from './ClampedNumberField'
import { lengthOf, type StepForm } from './stepForm'

interface NumberFieldsProps {
  form: StepForm
  onChange: (changes: Partial<StepForm>) => void
}

const DURATION_PRESET_SECONDS = [15, 20, 30, 45, 60]

const TYPES = [
  { value: 'time', label: '按时长' },
  { value: 'reps', label: '按次数' },
] as const

/** By time or by count, and how long or how often. */
export const StepTypeFields = ({ form, onChange }: NumberFieldsProps) => (
  <>
    <Group label="动作类型">
      <SegmentedControl
        ariaLabel="动作类型"
        options={TYPES}
        value={form.type}
        onChange={(type) => onChange({ type })}
      />
    </Group>
    {form.type === 'time' ? (
      <Group label="动作时长">
        <div className="flex gap-4">
          <ClampedNumberField
            label="分钟"
            value={form.minutes}
            max={60}
            suffix="分"
            onChange={(minutes) => onChange({ minutes })}
          />
          <ClampedNumberField
            label="秒"
            value={form.seconds}
            max={59}
            suffix="秒"
            onChange={(seconds) => onChange({ seconds })}
          />
        </div>
        <div className="flex flex-wrap gap-2">
          {DURATION_PRESET_SECONDS.map((preset) => (
            <ChoiceChip
              key={preset}
              isChosen={preset === lengthOf(form)}
              onClick={() => onChange({ minutes: Math.floor(preset / 60), seconds: preset % 60 })}
            >
              {preset}秒
            </ChoiceChip>
          ))}
        </div>
      </Group>
    ) : (
      <Group label="目标个数 / 每拍秒数">
        <div className="flex flex-wrap items-center gap-3">
          <ClampedNumberField
            label="目标个数"
            value={form.reps}
            min={1}
            max={200}
            suffix="个"
            onChange={(reps) => onChange({ reps })}
          />
          <span aria-hidden>·</span>
          <ClampedNumberField
            label="每拍秒数"
            value={form.repSeconds}
            min={1}
            max={60}
            suffix="秒 / 次"
            onChange={(repSeconds) => onChange({ repSeconds })}
          />
        </div>
        <p className="text-xs text-muted-foreground">每 {form.repSeconds} 秒自动减 1 次，无需手动点击</p>
      </Group>
    )}
  </>
)

export const StepTimingFields = ({ form, onChange }: NumberFieldsProps) => (
  <div className="grid grid-cols-3 gap-2">
    <Group label="组数">
      <ClampedNumberField
        label="组数"
        value={form.sets}
        min={1}
        max={20}
        suffix="组"
        onChange={(sets) => onChange({ sets })}
      />
    </Group>
    <Group label="准备倒数">
      <ClampedNumberField
        label="准备倒数"
        value={form.prepSeconds}
        max={30}
        suffix="秒"
        onChange={(prepSeconds) => onChange({ prepSeconds })}
      />
    </Group>
    <Group label="组间/后休息">
      <ClampedNumberField
        label="组间/后休息"
        value={form.restSeconds}
        max={300}
        suffix="秒"
        onChange={(restSeconds) => onChange({ restSeconds })}
      />
    </Group>
  </div>
)

const Group = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="grid content-start gap-2">
    <p className="text-sm leading-none font-medium">{label}</p>
    {children}
  </div>
)
