/*
 * Shows the steps of a course as a sortable list, or an invitation to add some if there are none.
 * It keeps no copy of the list: moving and deleting build a new array for `onReorder`, and the
 * rows change when the parent passes that back as `steps`. Adding, editing and playing are only
 * reported to the parent. The `key` of a step identifies it for sorting, for React and in the
 * callbacks, so it must be unique and must not change when the step moves.
 */
import { GripVertical, Image, Pencil, Play, Plus, Sparkles, Trash2 } from 'lucide-react'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { moveOnto, SortableList, useSortableItem } from '@/ui/lists/SortableList'
import { Surface } from '@/ui/overlays/Surface'
import { EmptyState } from '@/ui/page/EmptyState'
import { KindTag } from '../KindTag'
import { describeStep, plannedSecondsOf, type EditorStep } from './courseDraft'

interface StepListSectionProps {
  steps: readonly EditorStep[]
  /** Called with the new list after a step was moved or deleted. */
  onReorder: (steps: EditorStep[]) => void
  onAdd: () => void
  onAskAi: () => void
  /**
   * This and `onPlay` get the key of the step instead of its position, which changes when steps
   * are moved or deleted.
   */
  onEdit: (key: string) => void
  onPlay: (key: string) => void
}

/**
 * The planned time is rounded to whole minutes, so 400 seconds are shown as 7 and 25 seconds as 0.
 * Deleting compares the step objects themselves, so exactly the step of that row is left out of
 * the new list.
 */
export function StepListSection({ steps, onReorder, onAdd, onAskAi, onEdit, onPlay }: StepListSectionProps) {
  // The sortable list reports keys, but `moveOnto` gets the steps themselves, so both keys are
  // looked up first.
  const move = (key: string, onto: string) => {
    // The `!` relies on both keys coming from the `ids` that are passed to the list below.
    const find = (wanted: string) => steps.find((step) => step.key === wanted)!
    onReorder(moveOnto(steps, find(key), find(onto)))
  }
  // Used in the header and again in the empty state, so both buttons look and act the same.
  const askAi = (
    <Button variant="secondary" size="sm" onClick={onAskAi}>
      <Sparkles size={16} aria-hidden className="text-primary" />
      AI 编排
    </Button>
  )
  return (
    <section>
      <header className="flex items-center gap-2 pb-3 pl-1">
        <div className="min-w-0 grow">
          <h2 className="text-base font-semibold">动作编排</h2>
          <p className="text-xs text-muted-foreground tabular-nums">
            {steps.length} 个动作 · 约 {Math.round(plannedSecondsOf(steps) / 60)} 分钟
          </p>
        </div>
        {askAi}
        <Button variant="secondary" size="sm" onClick={onAdd}>
          <Plus size={16} aria-hidden className="text-primary" />
          添加
        </Button>
      </header>
      <Surface className="overflow-hidden rounded-card">
        {steps.length ? (
          <SortableList ids={steps.map(({ key }) => key)} onMove={move} hasHandles>
            <ol className="@container">
              {steps.map((step, index) => (
                <StepRow
                  key={step.key}
                  step={step}
                  place={index + 1}
                  onEdit={() => onEdit(step.key)}
                  onPlay={() => onPlay(step.key)}
                  onDelete={() => onReorder(steps.filter((each) => each !== step))}
                />
              ))}
            </ol>
          </SortableList>
        ) : (
          <EmptyState
            icon={VelmorineWorkout}
            title="还没有动作，手动添加或让 AI 帮你编排"
            action={
              <span className="flex gap-3">
                {askAi}
                <Button variant="secondary" size="sm" onClick={onAdd}>
                  <Plus size={16} aria-hidden className="text-primary" />
                  添加动作
                </Button>
              </span>
            }
          />
        )}
      </Surface>
    </section>
  )
}

/**
 * `place` counts from 1 and is only displayed. The callbacks take no key, because the list has
 * already bound them to the step.
 */
interface StepRowProps {
  step: EditorStep
  place: number
  onEdit: () => void
  onPlay: () => void
  onDelete: () => void
}

/**
 * The row is a grid of five columns: handle, number, picture, name and buttons. The first three
 * span two rows, and the description stands below the name. The cells name their columns and rows
 * by number, so a new column means adjusting those numbers as well as the template.
 */
function StepRow({ step, place, onEdit, onPlay, onDelete }: StepRowProps) {
  // The key must be one of the `ids` of the surrounding list. `item` belongs on the row and
  // `handle` on the grip button, so that the name and the other buttons can be pressed without
  // starting a drag.
  const { item, handle, isDragging } = useSortableItem(step.key)
  // Prefers the thumbnail. Without one, an image stands for itself, while a video gives null and
  // the row shows an icon, because an image element can't be relied on to display a video.
  const picture = step.mediaThumbnailUrl ?? (step.mediaType === 'image' ? step.mediaUrl : null)
  // The buttons show only icons, so the label is their accessible name and their tooltip. It is
  // also the React key and must therefore differ between the actions. They appear in this order.
  const actions = [
    { Icon: Play, label: '保存并播放', act: onPlay },
    { Icon: Pencil, label: '编辑', act: onEdit },
    { Icon: Trash2, label: '删除', act: onDelete },
  ]
  return (
    <li
      {...item}
      className={cn(
        'relative grid grid-cols-[1rem_1.25rem_2.75rem_minmax(0,1fr)_auto] items-center gap-x-2 py-3 pr-2 pl-2.5 tablet:pr-3',
        'before:absolute before:top-0 before:right-0 before:left-12.5 before:h-px before:bg-border first:before:hidden',
        isDragging && 'z-1 bg-overlay shadow-raised',
      )}
    >
      <button
        type="button"
        {...handle}
        aria-label="拖动排序"
        className={cn('row-span-2 cursor-grab touch-none text-muted-foreground', TOUCH_AREA)}
      >
        <GripVertical size={16} aria-hidden />
      </button>
      <span className="row-span-2 text-center text-xs text-muted-foreground tabular-nums">{place}</span>
      <span className="row-span-2 grid size-11 place-items-center overflow-hidden rounded-[.375rem] bg-fill text-muted-foreground">
        {picture ? (
          <OfflineAwareImage src={picture} alt="" className="size-full object-cover" />
        ) : (
          <Image size={16} aria-hidden />
        )}
      </span>
      <button
        type="button"
        onClick={onEdit}
        className={cn(
          TOUCH_AREA,
          'flex min-w-0 items-baseline gap-2 pl-1 text-left text-base leading-7 tablet:text-sm tablet:leading-7 @max-[20rem]:col-span-2',
        )}
      >
        <b className="truncate font-semibold">{step.title}</b>
        <KindTag>{step.type === 'reps' ? '次数' : '时长'}</KindTag>
      </button>
      {/* With a large font size the name needs the whole row, so the buttons move below it. */}
      <span className="flex tablet:row-span-2 @max-[20rem]:col-span-2 @max-[20rem]:col-start-4 @max-[20rem]:row-start-3">
        {actions.map(({ Icon, label, act }) => (
          <button
            key={label}
            type="button"
            aria-label={label}
            title={label}
            onClick={act}
            className="ui-control relative grid size-8 place-items-center rounded-inner text-muted-foreground after:absolute after:inset-x-0 after:-inset-y-1.5 hover:bg-fill hover:text-foreground tablet:size-9"
          >
            <Icon size={18} aria-hidden />
          </button>
        ))}
      </span>
      <p className="col-start-4 col-end-6 row-start-2 truncate pl-1 text-xs text-muted-foreground tabular-nums tablet:col-end-5">
        {describeStep(step)}
        {step.isInDrawing && ' · 动作图生成中'}
      </p>
    </li>
  )
}
