import { Flag, Plus, Trash2 } from 'lucide-react'
import { useId, useRef, useState, type KeyboardEvent, type ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { Switch } from '@/ui/form/Switch'
import { Textarea } from '@/ui/form/Textarea'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { DatePickerField } from '@/ui/pickers/DatePicker'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import type { useCreateGoalForm } from './useCreateGoalForm'

type CreateGoalFormProps = ReturnType<typeof useCreateGoalForm>

export function CreateGoalForm({ form, change, isTitleMissing, ...actions }: CreateGoalFormProps) {
  const id = useId()
  const [initialKeyResults] = useState(form.keyResults)
  const description = useRef<HTMLTextAreaElement>(null)
  return (
    <>
      <Field label="目标标题" htmlFor={`${id}-title`}>
        <Input
          id={`${id}-title`}
          value={form.title}
          placeholder="例如：学会街头摄影"
          aria-invalid={isTitleMissing || undefined}
          aria-describedby={`${id}-missing`}
          enterKeyHint="next"
          onChange={({ target }) => change({ title: target.value })}
          onKeyDown={(event) => isNextKey(event) && description.current?.focus()}
        />
        {isTitleMissing && (
          <p id={`${id}-missing`} role="alert" className="text-xs text-destructive">
            请填写目标标题
          </p>
        )}
      </Field>
      <Field label="目标描述" htmlFor={`${id}-description`}>
        <Textarea
          ref={description}
          id={`${id}-description`}
          rows={3}
          value={form.description}
          placeholder="描述你想要达成的具体目标和期望..."
          onChange={({ target }) => change({ description: target.value })}
        />
      </Field>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(10.5rem,1fr))] gap-3">
        <Field label="开始日期">
          <DatePickerField
            value={form.startDate}
            title="选择开始日期"
            ariaLabel="开始日期"
            onChange={(startDate) => change({ startDate })}
          />
        </Field>
        <Field label="结束日期">
          <DatePickerField
            value={form.endDate}
            minDate={form.startDate || undefined}
            title="选择结束日期"
            ariaLabel="结束日期"
            onChange={(endDate) => change({ endDate })}
          />
        </Field>
      </div>
      <section className="grid gap-2">
        <div className="flex items-center justify-between">
          <h2 className="text-sm text-muted-foreground">关键成果 (KR)</h2>
          <Button variant="outline" size="sm" onClick={actions.handleAddKeyResult}>
            <Plus size={16} aria-hidden />
            新增
          </Button>
        </div>
        {form.keyResults.map((keyResult, at) => (
          <div key={keyResult.id} className="flex items-center gap-2.5">
            <Flag size={18} aria-hidden className="shrink-0 text-muted-foreground" />
            <Input
              value={keyResult.text}
              placeholder="输入关键成果..."
              aria-label={`关键成果 ${at + 1}`}
              enterKeyHint="next"
              autoFocus={!initialKeyResults.includes(keyResult)}
              onChange={({ target }) => actions.handleUpdateKeyResult(keyResult.id, target.value)}
              onKeyDown={(event) => {
                if (!isNextKey(event)) return
                const next = event.currentTarget.parentElement?.nextElementSibling?.querySelector('input')
                if (next) next.focus()
                else if (keyResult.text.trim()) actions.handleAddKeyResult()
              }}
            />
            {form.keyResults.length > 1 && (
              <button
                type="button"
                aria-label={`删除关键成果 ${at + 1}`}
                onClick={() => actions.handleDeleteKeyResult(keyResult.id)}
                className={`${TOUCH_AREA} shrink-0 p-1 text-destructive`}
              >
                <Trash2 size={16} aria-hidden />
              </button>
            )}
          </div>
        ))}
        <p className="text-xs text-muted-foreground">关键成果应该是具体、可衡量、有时间限制的成果指标</p>
      </section>
      <section data-surface="content" className="grid gap-3 rounded-card px-4 py-3">
        <div className="flex min-h-8 items-center justify-between">
          <h2 className="text-sm font-semibold">提醒设置</h2>
          <Switch
            checked={form.reminderEnabled}
            aria-label="每日提醒"
            onCheckedChange={(reminderEnabled) => change({ reminderEnabled })}
          />
        </div>
        {form.reminderEnabled && (
          <Field label="每日提醒时间">
            <TimePickerField
              value={form.reminderTime}
              title="选择每日提醒时间"
              ariaLabel="每日提醒时间"
              onChange={(reminderTime) => change({ reminderTime })}
            />
            <p className="text-xs text-muted-foreground">目标期间每天此时提醒，到期前1天额外提醒</p>
          </Field>
        )}
      </section>
    </>
  )
}

/** Whether the key is Enter, which moves to the next field. Only the button creates the goal. */
function isNextKey(event: KeyboardEvent): boolean {
  if (event.key !== 'Enter') return false
  // Enter must only move the focus, not add a line break to the next field.
  event.preventDefault()
  return true
}

const Field = ({ label, htmlFor, children }: { label: string; htmlFor?: string; children: ReactNode }) => (
  <div className="grid min-w-0 gap-1.5">
    {htmlFor ? (
      <label htmlFor={htmlFor} className="text-sm text-muted-foreground">
        {label}
      </label>
    ) : (
      <span className="text-sm text-muted-foreground">{label}</span>
    )}
    {children}
  </div>
)
