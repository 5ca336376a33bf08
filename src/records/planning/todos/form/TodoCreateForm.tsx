import { Cherry, Clock, Hourglass, Timer, Trash2, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { changedFields } from '@/services/changedFields'
import type { Todo } from '@/services/TodosApi'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { Textarea } from '@/ui/form/Textarea'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { ChoiceChip } from '@/ui/page/ChoiceChip'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { keyOf } from '../data/todoLists'
import { EstimateControl } from './EstimateControl'
import { GoalPicker } from './GoalPicker'
import { NumberStepper } from './NumberStepper'
import {
  firstGoalChoice,
  isContinuous,
  lastTimerMode,
  rememberContinuous,
  rememberGoal,
  rememberTimerMode,
} from './rememberedChoices'
import {
  draftOf,
  hasMistypedNumber,
  newDraft,
  pomodoroNumbers,
  POMODORO_FIELDS,
  readDraft,
  type TodoDraft,
  type TodoFormValues,
} from './todoDraft'
import { TodoEditor } from './TodoEditor'

const MODES = [
  { mode: 'stopwatch', label: '正计时', Icon: Hourglass },
  { mode: 'countdown', label: '倒计时', Icon: Timer },
  { mode: 'pomodoro', label: '番茄钟', Icon: Cherry },
] as const

interface TodoCreateFormProps {
  goals: readonly { id: string; title: string }[]
  /** The goal selected at first; empty for none. Without this prop it is the goal used last. */
  defaultGoalId?: string
  initialTime?: string | null
  initialTitle?: string
  /** Keeps the draft of a new todo apart, for a form that stays open while the user opens others on other pages. */
  draftId?: string
  /** The todo to edit. Without it, the form creates a new one. */
  editingTodo?: Todo
  /**
   * Keeps the draft outside the form, for a caller that may have to show the form in another place. The caller also
   * calls its `follow`.
   */
  editor?: TodoEditor
  /**
   * If it fails, the form keeps its input. The caller shows the error. `before` is the edited todo without the user's
   * changes.
   */
  onSubmit: (values: TodoFormValues, before?: Todo) => Promise<unknown>
  onDelete?: () => Promise<unknown>
  onClose?: () => void
  /** Not needed in a sheet, which has its own title. */
  showHeader?: boolean
}

/**
 * The form to create or edit a todo. Where there is no room for this form below a todo's row, such as on phones,
 * `EditTodoDialog` is used for editing.
 */
export function TodoCreateForm(props: TodoCreateFormProps) {
  const { goals, editingTodo, onSubmit, onDelete, onClose, showHeader = true } = props
  const [own] = useState(() => (editingTodo ? TodoEditor.of(editingTodo) : new TodoEditor(firstDraft(props))))
  const { store, change, follow, send } = props.editor ?? own
  const isKeptOutside = !!props.editor
  const { draft, base } = useStore(store)
  const [opened] = useState(draft)
  // What other devices have changed while the form is open isn't unsaved.
  const typed = base ? { ...opened, ...changedFields(draftOf(base), draft) } : draft
  // A new todo without text isn't worth keeping, even if the user has chosen its goal or timer mode.
  const unsaved = base || typed.title.trim() || typed.estimate ? typed : opened
  // The text of a new todo for one goal must not appear in the form of another goal.
  const formId = editingTodo ? keyOf(editingTodo) : (props.initialTitle ?? props.defaultGoalId ?? props.draftId)
  // In a sheet, the user can't open another record before closing the form.
  const isInSheet = !showHeader && !!onClose
  const { isBusy, run, keepUntilDone, discard } = useFormDraft('todo', formId, unsaved, change, !isInSheet)
  const close = () => {
    discard()
    onClose?.()
  }
  useEffect(() => {
    if (editingTodo && !isKeptOutside) follow(editingTodo)
  }, [editingTodo, follow, isKeptOutside])
  /** Whether the form stays open to create the next todo. */
  const [staysOpen, setStaysOpen] = useState(isContinuous)
  /**
   * The number of todos that were created in this form. When it changes, the title gets the focus, and the field for
   * the estimate is closed.
   */
  const [madeCount, setMadeCount] = useState(0)
  const titleField = useRef<HTMLTextAreaElement>(null)
  useEffect(() => {
    // Delayed, because a sheet takes the focus itself while it opens.
    const timer = setTimeout(() => titleField.current?.focus(), 50)
    return () => clearTimeout(timer)
  }, [madeCount])

  const canSubmit = !!draft.title.trim() && !hasMistypedNumber(draft) && !isBusy
  const submit = async () => {
    if (!canSubmit) return
    const save = async (values: TodoFormValues, before?: Todo) => {
      await onSubmit(values, before)
      if (editingTodo) return
      rememberGoal(draft.goalId)
      rememberTimerMode(draft.mode)
    }
    const beginNext = () => {
      change({ title: '', estimate: '', time: null })
      setMadeCount(madeCount + 1)
    }
    if (!editingTodo && staysOpen) {
      const saving = keepUntilDone(() => save(readDraft(draft)))
      // The user can type the next title while this todo is being saved.
      beginNext()
      // If saving fails, the title comes back on a line above the new one.
      return saving.catch(() => change({ title: `${draft.title}\n${store.getState().draft.title}`.trim() }))
    }
    let isAllSent = false
    const work = async () => {
      isAllSent = await send(readDraft(draft), save)
    }
    // The form stays open if saving failed, or if the user has typed something while the todo was being saved.
    if (!(await run(work)) || !isAllSent) return
    if (!editingTodo) beginNext()
    onClose?.()
  }
  const { minutes } = pomodoroNumbers(draft)

  return (
    <div className="grid gap-4">
      {showHeader && (
        <div className="flex items-center justify-between">
          <h3 className="font-semibold">{editingTodo ? '编辑待办' : '创建待办'}</h3>
          {onClose && (
            <HeaderIconButton ariaLabel="关闭" onClick={close}>
              <X />
            </HeaderIconButton>
          )}
        </div>
      )}
      <Textarea
        ref={titleField}
        aria-label="标题"
        rows={1}
        value={draft.title}
        placeholder={editingTodo ? '编辑待办标题...' : '为你的星图点亮一颗星...'}
        onChange={({ target }) => change({ title: target.value })}
        onKeyDown={(event) => {
          if (event.key === 'Escape' && !isBusy) close()
          if (event.key !== 'Enter' || event.shiftKey) return
          event.preventDefault()
          void submit()
        }}
        className="max-h-30 min-h-12"
      />
      <div className="flex flex-wrap items-center gap-2">
        <GoalPicker
          goals={goals}
          value={draft.goalId}
          onChange={(goalId) => {
            rememberGoal(goalId)
            change({ goalId })
          }}
        />
        {draft.time && (
          <span className="inline-flex h-control-sm items-center gap-1 rounded-full bg-primary-soft pl-3.5 text-sm tabular-nums">
            <Clock size={14} aria-hidden className="text-primary" />
            {draft.time}
            <HeaderIconButton ariaLabel="清除预设时间" onClick={() => change({ time: null })} className="size-8">
              <X className="size-3.5!" />
            </HeaderIconButton>
          </span>
        )}
      </div>
      <div role="group" aria-label="计时方式" className="flex flex-wrap gap-2">
        {MODES.map(({ mode, label, Icon }) => (
          <ChoiceChip
            key={mode}
            isChosen={draft.mode === mode}
            onClick={() => change({ mode, ...(mode === 'stopwatch' && { estimate: '' }) })}
          >
            <Icon aria-hidden />
            {label}
          </ChoiceChip>
        ))}
      </div>
      {draft.mode === 'pomodoro' && (
        <div>
          <div className="flex gap-2">
            {POMODORO_FIELDS.map(({ field, label, max }) => (
              <NumberStepper
                key={field}
                label={label}
                max={max}
                value={draft[field]}
                onChange={(value) => change({ [field]: value })}
              />
            ))}
          </div>
          <p className="mt-3 inline-flex h-6.5 items-center gap-1 rounded-full bg-fill px-2.5 text-xs tabular-nums">
            <Clock size={14} role="img" aria-label="预估时长" className="text-muted-foreground" />
            {minutes} 分钟
          </p>
        </div>
      )}
      {draft.mode === 'countdown' && (
        <EstimateControl key={madeCount} {...draft} onChange={change} onEnter={() => void submit()} />
      )}
      <div className="flex items-center justify-between gap-3">
        {editingTodo ? (
          onDelete && <DeleteButton title={draft.title} isBusy={isBusy} onDelete={() => void run(onDelete)} />
        ) : (
          <label className="flex min-h-touch items-center gap-2 text-sm text-muted-foreground">
            <Checkbox
              checked={staysOpen}
              aria-label="连续创建下一个待办"
              onCheckedChange={(isOn) => {
                setStaysOpen(isOn === true)
                rememberContinuous(isOn === true)
              }}
            />
            连续创建下一个
          </label>
        )}
        <Button busy={isBusy} disabled={!canSubmit} onClick={() => void submit()} className="ml-auto min-w-24">
          {editingTodo ? '保存' : '创建'}
        </Button>
      </div>
    </div>
  )
}

function firstDraft({ goals, defaultGoalId, initialTitle, initialTime }: TodoCreateFormProps): TodoDraft {
  return newDraft({
    title: initialTitle ?? '',
    goalId: defaultGoalId ?? firstGoalChoice(goals),
    mode: lastTimerMode(),
    time: initialTime ?? null,
  })
}

interface DeleteButtonProps {
  title: string
  isBusy: boolean
  onDelete: () => void
}

function DeleteButton({ title, isBusy, onDelete }: DeleteButtonProps) {
  const [isAsking, setAsking] = useState(false)
  return (
    <>
      <Button
        variant="ghost"
        size="icon"
        aria-label="删除此待办"
        title="删除此待办"
        disabled={isBusy}
        onClick={() => setAsking(true)}
      >
        <Trash2 size={18} aria-hidden />
      </Button>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="删除待办"
        text={`确定要删除「${title.trim() || '此待办'}」吗？删除后不可恢复。`}
        confirm="删除"
        isDangerous
        onConfirm={onDelete}
      />
    </>
  )
}
