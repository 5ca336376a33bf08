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

const NUMBERS = {
  minutes: { label: '分钟', max: 60, suffix: '分' },
  seconds: { label: '秒', max: 59, suffix: '秒' },
  reps: { label: '目标个数', min: 1, max: 200, suffix: '个' },
  repSeconds: { label: '每拍秒数', min: 1, max: 60, suffix: '秒 / 次' },
  sets: { label: '组数', min: 1, max: 20, suffix: '组' },
  prepSeconds: { label: '准备倒数', max: 30, suffix: '秒' },
  restSeconds: { label: '组间/后休息', max: 300, suffix: '秒' },
}

const StepNumber = ({ name, form, onChange }: NumberFieldsProps & { name: keyof typeof NUMBERS }) => (
  <ClampedNumberField {...NUMBERS[name]} value={form[name]} onChange={(value) => onChange({ [name]: value })} />
)

/** Chooses between time and repetitions, with the fields for each. */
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
          <StepNumber name="minutes" form={form} onChange={onChange} />
          <StepNumber name="seconds" form={form} onChange={onChange} />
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
          <StepNumber name="reps" form={form} onChange={onChange} />
          <span aria-hidden>·</span>
          <StepNumber name="repSeconds" form={form} onChange={onChange} />
        </div>
        <p className="text-xs text-muted-foreground">每 {form.repSeconds} 秒自动减 1 次，无需手动点击</p>
      </Group>
    )}
  </>
)

export const StepTimingFields = ({ form, onChange }: NumberFieldsProps) => (
  <div className="grid grid-cols-3 gap-2">
    {(['sets', 'prepSeconds', 'restSeconds'] as const).map((name) => (
      <Group key={name} label={NUMBERS[name].label}>
        <StepNumber name={name} form={form} onChange={onChange} />
      </Group>
    ))}
  </div>
)

const Group = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="grid content-start gap-2">
    <p className="text-sm leading-none font-medium">{label}</p>
    {children}
  </div>
)
