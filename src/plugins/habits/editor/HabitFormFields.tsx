import { cn } from '@/ui/cn'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { Switch } from '@/ui/form/Switch'
import { Textarea } from '@/ui/form/Textarea'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import type { HabitForm } from './habitForm'

const HABIT_ICONS = ['⭐', '🏃', '📚', '💧', '🧘', '💪', '🛌', '🥗', '✍️', '🎯', '🎸', '🌅']
const TARGETS = [1, 2, 3, 4, 5, 6, 7]

interface HabitFormFieldsProps {
  form: HabitForm
  onChange: (changes: Partial<HabitForm>) => void
  /** The habit belongs to a campaign, which sets its name, description and dates. */
  isFixed: boolean
}

export function HabitFormFields({ form, onChange, isFixed }: HabitFormFieldsProps) {
  return (
    <>
      <Field label="习惯名称">
        <Input
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- the editor is opened to write the name
          autoFocus={!isFixed}
          disabled={isFixed}
          maxLength={20}
          placeholder="如：每天运动"
          value={form.name}
          onChange={({ target }) => onChange({ name: target.value })}
        />
      </Field>
      <Field label="图标" isGroup>
        <div role="group" aria-label="图标" className="grid grid-cols-6 gap-2">
          {HABIT_ICONS.map((icon) => (
            <button
              key={icon}
              type="button"
              aria-pressed={icon === form.icon}
              aria-label={icon}
              onClick={() => onChange({ icon })}
              className={cn(
                'grid h-touch place-items-center rounded-inner border border-transparent text-xl',
                icon === form.icon ? 'border-primary-line bg-primary-soft' : 'bg-fill hover:bg-fill-hover',
              )}
            >
              {icon}
            </button>
          ))}
        </div>
      </Field>
      <Field label="描述（可选）">
        <Textarea
          rows={2}
          disabled={isFixed}
          maxLength={200}
          placeholder="说明这个习惯或活动，如：注册首月每天签到送 100 积分"
          value={form.description}
          onChange={({ target }) => onChange({ description: target.value })}
          className="max-h-40"
        />
      </Field>
      <Frequency form={form} onChange={onChange} />
      <Field label="活动周期（可选）" isGroup note="不设置表示没有起止限制。">
        <div className="grid grid-cols-2 gap-2">
          <DatePickerField
            title="开始日期"
            placeholder="开始日期"
            value={form.startDate}
            maxDate={form.endDate || undefined}
            allowClear={!isFixed}
            disabled={isFixed}
            onChange={(startDate) => onChange({ startDate })}
          />
          <DatePickerField
            title="结束日期"
            placeholder="结束日期"
            value={form.endDate}
            minDate={form.startDate || undefined}
            allowClear={!isFixed}
            disabled={isFixed}
            onChange={(endDate) => onChange({ endDate })}
          />
        </div>
      </Field>
      <Reminder form={form} onChange={onChange} />
    </>
  )
}

type PartProps = Pick<HabitFormFieldsProps, 'form' | 'onChange'>

const Frequency = ({ form, onChange }: PartProps) => (
  <>
    <Field label="频率" isGroup>
      <SegmentedControl
        ariaLabel="频率"
        options={[
          { value: 'daily', label: '每天' },
          { value: 'weekly', label: '每周 N 次' },
        ]}
        value={form.frequencyType}
        onChange={(frequencyType) => onChange({ frequencyType })}
      />
    </Field>
    {form.frequencyType === 'weekly' && (
      <Field label="每周目标" isGroup>
        <div role="group" aria-label="每周目标" className="flex gap-1.5">
          {TARGETS.map((weeklyTarget) => (
            <ChoiceChip
              key={weeklyTarget}
              isChosen={weeklyTarget === form.weeklyTarget}
              onClick={() => onChange({ weeklyTarget })}
              className="min-w-0 grow justify-center px-0 tabular-nums"
            >
              {weeklyTarget}
            </ChoiceChip>
          ))}
        </div>
      </Field>
    )}
  </>
)

const Reminder = ({ form, onChange }: PartProps) => (
  <Field label="打卡提醒" isGroup>
    <div className="flex items-center gap-3 rounded-control bg-fill px-3 py-2.5">
      <div className="min-w-0 grow">
        <p className="text-sm">提醒我打卡</p>
        <p className="text-xs text-muted-foreground">到点后在助理页提醒你，可以直接打卡</p>
      </div>
      <Switch
        aria-label="打卡提醒"
        checked={form.reminderEnabled}
        onCheckedChange={(reminderEnabled) => onChange({ reminderEnabled })}
      />
    </div>
    {form.reminderEnabled && (
      <div className="mt-2 flex items-center gap-3 pl-3">
        <span className="grow text-sm">提醒时间</span>
        <TimePickerField
          title="打卡提醒时间"
          ariaLabel="打卡提醒时间"
          className="w-32"
          value={form.reminderTime}
          onChange={(reminderTime) => onChange({ reminderTime })}
        />
      </div>
    )}
  </Field>
)
