/*
 * Lets the user switch the exercise through a pill button that shows the current one. On the
 * desktop web the pill opens a dropdown menu, elsewhere a bottom sheet with the shared choice
 * rows. Both report the chosen id through `onChoose` and take the selection from `exercise`, so
 * the parent owns it.
 */
import { ChevronDown } from 'lucide-react'
import { useState, type ComponentProps } from 'react'
import { isDesktopWeb } from '@/core/platform/platform'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { MindfulnessExercise } from '../MindfulnessApi'
import { ChoiceRows } from './ChoiceRows'

interface ExercisePickerProps {
  exercises: readonly MindfulnessExercise[]
  exercise: MindfulnessExercise
  onChoose: (id: string) => void
}

const TITLE = '选择练习'

export function ExercisePicker({ exercises, exercise, onChoose }: ExercisePickerProps) {
  // Decided at the first render and then kept, so the picker does not change between menu and
  // sheet while it is mounted.
  const [hasMenu] = useState(isDesktopWeb)
  // Used by the sheet only, as the dropdown menu is not given an open state from here.
  const [isOpen, setOpen] = useState(false)
  if (hasMenu)
    return (
      <DropdownMenu>
        <DropdownMenuTrigger asChild>
          <ExercisePill exercise={exercise} />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="center" className="min-w-52">
          <DropdownMenuRadioGroup value={exercise.id} onValueChange={onChoose}>
            {exercises.map(({ id, icon, title }) => (
              <DropdownMenuRadioItem key={id} value={id}>
                <span aria-hidden className="mr-2">
                  {icon}
                </span>
                {title}
              </DropdownMenuRadioItem>
            ))}
          </DropdownMenuRadioGroup>
        </DropdownMenuContent>
      </DropdownMenu>
    )
  return (
    <>
      <ExercisePill exercise={exercise} aria-haspopup="dialog" onClick={() => setOpen(true)} />
      <BottomSheet open={isOpen} onClose={() => setOpen(false)} title={TITLE}>
        <ChoiceRows
          label={TITLE}
          options={exercises.map(({ id, icon, title }) => ({ id, icon, name: title }))}
          chosenId={exercise.id}
          onChoose={(id) => {
            // The sheet does not close by itself after a choice, so this is done here, even if the
            // current exercise was pressed again.
            setOpen(false)
            onChoose(id)
          }}
        />
      </BottomSheet>
    </>
  )
}

/**
 * The remaining props are passed to the button because `DropdownMenuTrigger` with `asChild` hands
 * its event handlers and ARIA attributes to this component. Without them a press would not open
 * the menu. The class name comes after them and cannot be replaced by a caller.
 */
const ExercisePill = ({ exercise, ...rest }: ComponentProps<'button'> & { exercise: MindfulnessExercise }) => (
  <button
    type="button"
    aria-label={`${TITLE}：${exercise.title}`}
    {...rest}
    className="ui-control inline-flex h-touch max-w-full shrink-0 items-center gap-2 rounded-full bg-fill px-4 font-semibold hover:bg-fill-hover"
  >
    <span aria-hidden>{exercise.icon}</span>
    <span className="truncate">{exercise.title}</span>
    <ChevronDown size={16} aria-hidden className="shrink-0 text-muted-foreground" />
  </button>
)
