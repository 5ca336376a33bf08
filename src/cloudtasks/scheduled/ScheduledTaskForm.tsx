import { Clock } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/ui/form/Button'
import { Field } from '@/ui/form/Field'
import { Input } from '@/ui/form/Input'
import { NumberField } from '@/ui/form/NumberField'
import { Textarea } from '@/ui/form/Textarea'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { SegmentedControl } from '@/ui/page/SegmentedControl'
import { TimeWheelSheet } from '@/ui/pickers/TimePicker'
import { readDayOfMonth, toggle, type ScheduleForm } from './scheduleForm'
import {
  isSameChoice,
  SCHEDULE_COOLDOWN_MINUTES,
  SCHEDULE_EVENT_TYPES,
  SCHEDULE_FREQUENCIES,
  SCHEDULE_MONTH_PRESETS,
  SCHEDULE_WEEKDAYS,
} from './scheduleTables'

interface ScheduledTaskFormProps {
  form: ScheduleForm
  onChange: (changes: Partial<ScheduleForm>) => void
}

const TRIGGERS = [
  { value: 'time', label: '按时间' },
  { value: 'event', label: '当事件发生时' },
] as const
const CHIP = 'justify-center px-1'

export function ScheduledTaskForm({ form, onChange }: ScheduledTaskFormProps) {
  const { title, requirement, triggerType } = form
  return (
    <div className="grid gap-section">
      <Field label="任务标题">
        <Input
          value={title}
          maxLength={20}
          placeholder="如：睡觉提醒"
          onChange={({ target }) => onChange({ title: target.value })}
        />
      </Field>
      <Field
        label="需求原文（到点执行时的指令）"
        note="只写要做什么；几点触发用下面的「触发时间」设置，不用写进标题或需求。"
      >
        <Textarea
          rows={3}
          value={requirement}
          maxLength={500}
          placeholder="如：提醒我早点睡觉，不要熬夜"
          onChange={({ target }) => onChange({ requirement: target.value })}
          className="max-h-48"
        />
      </Field>
      <Field label="触发方式" isGroup>
        <SegmentedControl
          ariaLabel="触发方式"
          options={TRIGGERS}
          value={triggerType}
          onChange={(value) => onChange({ triggerType: value })}
        />
      </Field>
      {triggerType === 'event' ? (
        <EventFields form={form} onChange={onChange} />
      ) : (
        <>
          <Field label="频率" isGroup>
            <SegmentedControl
              ariaLabel="频率"
              options={SCHEDULE_FREQUENCIES}
              value={form.frequency}
              onChange={(frequency) => onChange({ frequency })}
            />
          </Field>
          <ScheduleTriggerTimeFields form={form} onChange={onChange} />
        </>
      )}
    </div>
  )
}

const EventFields = ({ form, onChange }: ScheduledTaskFormProps) => (
  <>
    <Field label="触发事件" isGroup>
      <div role="group" aria-label="触发事件" className="grid grid-cols-3 gap-2">
        {SCHEDULE_EVENT_TYPES.map(({ value, label }) => (
          <ChoiceChip
            key={value}
            isChosen={value === form.eventType}
            onClick={() => onChange({ eventType: value })}
            className={CHIP}
          >
            {label}
          </ChoiceChip>
        ))}
      </div>
    </Field>
    <Field label="冷却时间" note="事件发生后管家会执行上面的需求；冷却期内同一任务只执行一次" isGroup>
      <div role="group" aria-label="冷却时间" className="flex flex-wrap gap-2">
        {SCHEDULE_COOLDOWN_MINUTES.map((minutes) => (
          <ChoiceChip
            key={minutes}
            isChosen={minutes === form.cooldownMinutes}
            onClick={() => onChange({ cooldownMinutes: minutes })}
          >
            {minutes} 分钟
          </ChoiceChip>
        ))}
      </div>
    </Field>
  </>
)

function ScheduleTriggerTimeFields({ form, onChange }: ScheduledTaskFormProps) {
  const { frequency, time, daysOfWeek, dayOfMonth, months } = form
  const [isPicking, setIsPicking] = useState(false)
  const isWrongDay = !readDayOfMonth(dayOfMonth)
  return (
    <>
      <Field label="触发时间" isGroup>
        <Button
          variant="secondary"
          aria-label="选择触发时间"
          className="w-full justify-start font-normal tabular-nums"
          onClick={() => setIsPicking(true)}
        >
          <Clock size={16} aria-hidden />
          {time}
        </Button>
      </Field>
      {frequency === 'weekly' && (
        <Field label="每周触发日（可多选）" isGroup>
          <div role="group" aria-label="每周触发日" className="grid grid-cols-7 gap-1.5">
            {SCHEDULE_WEEKDAYS.map(({ value, label }) => (
              <ChoiceChip
                key={value}
                isChosen={daysOfWeek.includes(value)}
                aria-label={`周${label}`}
                onClick={() => onChange({ daysOfWeek: toggle(daysOfWeek, value) })}
                className={CHIP}
              >
                {label}
              </ChoiceChip>
            ))}
          </div>
        </Field>
      )}
      {frequency === 'monthly' && (
        <>
          <Field label="每月触发日（1-31）">
            <NumberField
              value={dayOfMonth}
              aria-invalid={isWrongDay}
              onChange={(day) => onChange({ dayOfMonth: day })}
            />
            {isWrongDay && <p className="pt-1 text-xs text-destructive">请输入 1~31 之间的整数</p>}
          </Field>
          <Field label="触发月份（可多选）" note="不选＝每月；可多选，例如每季度选 1、4、7、10 月" isGroup>
            <div role="group" aria-label="触发月份" className="grid gap-2">
              <div className="flex flex-wrap gap-2">
                {SCHEDULE_MONTH_PRESETS.map((preset) => (
                  <ChoiceChip
                    key={preset.label}
                    isChosen={isSameChoice(preset.months, months)}
                    onClick={() => onChange({ months: [...preset.months] })}
                  >
                    {preset.label}
                  </ChoiceChip>
                ))}
              </div>
              <div className="grid grid-cols-6 gap-1.5">
                {Array.from({ length: 12 }, (_, at) => at + 1).map((month) => (
                  <ChoiceChip
                    key={month}
                    isChosen={months.includes(month)}
                    onClick={() => onChange({ months: toggle(months, month).sort((a, b) => a - b) })}
                    className={CHIP}
                  >
                    {month}月
                  </ChoiceChip>
                ))}
              </div>
            </div>
          </Field>
        </>
      )}
      <TimeWheelSheet
        open={isPicking}
        onOpenChange={setIsPicking}
        value={time}
        previewLabel="选择触发时间"
        onConfirm={(chosen) => onChange({ time: chosen })}
      />
    </>
  )
}
