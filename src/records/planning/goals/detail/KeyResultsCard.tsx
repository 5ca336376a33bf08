import { Circle, CircleCheck, Flag, GripVertical, Plus, Trash2 } from 'lucide-react'
import type { KeyResult } from '@/services/GoalsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { moveOnto, SortableList, useSortableItem } from '@/ui/lists/SortableList'
import { GoalSection } from './GoalSection'
import { GoalText } from './GoalText'
import type { OpenGoal } from './useGoalDetailScreen'

const HELP = {
  label: '什么是 OKR？',
  term: 'OKR',
  text: '：目标与关键成果（Objectives and Key Results），是一套定义和跟踪目标及其完成情况的管理工具',
}

/** The goal's key results. The user ticks them, or in edit mode changes and sorts them. */
export function KeyResultsCard({ screen }: { screen: OpenGoal }) {
  const { goal, editor, isEditing } = screen
  const move = (id: string, onto: string) =>
    editor.moveKeyResult((all) => {
      const find = (wanted: string) => all.find((each) => each.id === wanted)!
      return moveOnto(all, find(id), find(onto))
    })
  return (
    <GoalSection
      icon={Flag}
      title="关键成果 (OKR)"
      help={HELP}
      actions={
        isEditing && (
          <Button variant="outline" size="sm" onClick={editor.addKeyResult}>
            <Plus size={16} aria-hidden />
            新增
          </Button>
        )
      }
    >
      <SortableList ids={goal.keyResults.map(({ id }) => id)} onMove={move} hasHandles disabled={!isEditing}>
        <ul className="mt-1">
          {goal.keyResults.map((keyResult) => (
            <KeyResultRow key={editor.rowKeyOf(keyResult.id)} keyResult={keyResult} screen={screen} />
          ))}
        </ul>
      </SortableList>
    </GoalSection>
  )
}

function KeyResultRow({ keyResult, screen }: { keyResult: KeyResult; screen: OpenGoal }) {
  const { id, text, completed } = keyResult
  const { goal, editor, isEditing } = screen
  const { item, handle, isDragging } = useSortableItem(id)
  const Mark = completed ? CircleCheck : Circle
  const toggle = () => void editor.toggleKeyResult(id)
  return (
    <li
      {...item}
      onClick={toggle}
      className={cn(
        'flex min-h-touch items-center gap-3 py-1.5 text-base tablet:text-sm pointer-fine:min-h-9',
        !isEditing && 'cursor-pointer',
        isDragging && 'relative z-float rounded-inner bg-fill-hover',
      )}
    >
      {isEditing && (
        <button
          type="button"
          {...handle}
          aria-label={`拖拽排序：${text}`}
          className={cn(TOUCH_AREA, 'shrink-0 cursor-grab touch-none text-muted-foreground')}
        >
          <GripVertical size={16} aria-hidden />
        </button>
      )}
      <button
        type="button"
        role="checkbox"
        aria-checked={completed}
        aria-label={text}
        disabled={isEditing}
        onClick={(event) => {
          event.stopPropagation()
          toggle()
        }}
        className={cn(TOUCH_AREA, 'shrink-0', completed ? 'text-primary' : 'text-muted-foreground')}
      >
        <Mark size={20} aria-hidden />
      </button>
      <span className={cn('flex min-w-0 grow', completed && 'text-muted-foreground line-through decoration-input')}>
        <GoalText screen={screen} field={`kr-${id}`} label="关键成果" isMultiline />
      </span>
      {isEditing && goal.keyResults.length > 1 && (
        <button
          type="button"
          aria-label={`删除关键成果：${text}`}
          onClick={() => editor.deleteKeyResult(id)}
          className={cn(TOUCH_AREA, 'shrink-0 text-destructive')}
        >
          <Trash2 size={16} aria-hidden />
        </button>
      )}
    </li>
  )
}
