import type { ChangeEvent, CompositionEvent } from 'react'
import { cn } from '@/ui/cn'
import { Input } from '@/ui/form/Input'
import { Textarea } from '@/ui/form/Textarea'
import { textOf, type GoalField } from './goalChanges'
import type { OpenGoal } from './useGoalDetailScreen'

interface GoalTextProps {
  screen: OpenGoal
  field: GoalField
  label: string
  isMultiline?: boolean
  /** Whether the text can be edited. By default, this is only possible while the goal is in edit mode. */
  canEdit?: boolean
}

/** A text of the goal. A tap turns it into an input, which saves automatically. */
export function GoalText({ screen, field, label, isMultiline = false, canEdit }: GoalTextProps) {
  const { goal, editor, view } = screen
  const text = textOf(goal, field)
  if (screen.field === field) {
    const onChange = ({ target, nativeEvent }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      (nativeEvent as InputEvent).isComposing ? editor.compose(field, target.value) : editor.type(field, target.value)
    const props = {
      'aria-label': label,
      autoFocus: true,
      value: text,
      onChange,
      onCompositionEnd: ({ currentTarget }: CompositionEvent<HTMLInputElement | HTMLTextAreaElement>) =>
        editor.type(field, currentTarget.value),
      onBlur: () => {
        editor.flush()
        afterPress(() => editor.leaveField(field, view))
      },
      className: 'w-full min-w-0 font-normal',
    }
    return isMultiline ? (
      <Textarea {...props} rows={2} />
    ) : (
      <Input {...props} onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.blur()} />
    )
  }
  const look = 'min-w-0 whitespace-pre-wrap wrap-anywhere'
  // A text of spaces counts as empty. Otherwise the button below would be invisible.
  const isEmpty = !text.trim()
  if (!(canEdit ?? screen.isEditing)) return !isEmpty && <span className={cn(look, 'select-text')}>{text}</span>
  return (
    <button
      type="button"
      aria-label={`编辑${label}：${isEmpty ? '未填写' : text}`}
      onClick={() => editor.openField(field, view)}
      className={cn(
        look,
        'rounded-inner text-left outline-1 outline-offset-4 outline-transparent outline-dashed select-text hover:outline-input',
        isEmpty && 'font-sans text-muted-foreground',
      )}
    >
      {isEmpty ? `写下${label}` : text}
    </button>
  )
}

/**
 * Runs `task` when the current press has ended. An input loses the focus when a press begins. If it closed at once, the
 * layout would shift and the press would miss its target.
 */
function afterPress(task: () => void): void {
  if (!document.querySelector(':active')) return task()
  window.addEventListener('mouseup', () => setTimeout(task), { once: true })
}
