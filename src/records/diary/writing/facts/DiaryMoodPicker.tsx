import { ChevronDown, Smile } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Input } from '@/ui/form/Input'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Popover, PopoverContent, PopoverTrigger } from '@/ui/menus/Popover'
import { FACT_CHIP_CLASS } from './factChip'
import { MOODS } from './moods'

interface DiaryMoodPickerProps {
  mood: string
  onChange: (mood: string) => void
}

/** Lets the user choose a mood from the list, or type another one. */
export function DiaryMoodPicker({ mood, onChange }: DiaryMoodPickerProps) {
  const [isOpen, setIsOpen] = useState(false)
  const choose = (chosen: string) => {
    if (chosen.trim()) onChange(chosen.trim())
    setIsOpen(false)
  }
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger className={cn(FACT_CHIP_CLASS, TOUCH_AREA)}>
        <Smile size={18} aria-hidden className="text-muted-foreground" />
        {mood || '心情'}
        <ChevronDown
          size={16}
          aria-hidden
          className={cn('text-muted-foreground transition-transform', isOpen && 'rotate-180')}
        />
      </PopoverTrigger>
      <PopoverContent align="start" aria-label="心情" className="p-2">
        <MoodChoices mood={mood} onChoose={choose} />
      </PopoverContent>
    </Popover>
  )
}

function MoodChoices({ mood, onChoose }: { mood: string; onChoose: (mood: string) => void }) {
  const [own, setOwn] = useState<string>()
  const isOwn = Boolean(mood) && MOODS.every(([label]) => label !== mood)
  return (
    <>
      {/* Keeps the focus in the field below. Otherwise its `onBlur` would choose the typed word before the click
          chooses a mood. */}
      <div className="grid grid-cols-4 gap-1" onMouseDown={(event) => event.preventDefault()}>
        {MOODS.map(([label, emoji]) => (
          <MoodChoice key={label} emoji={emoji} isChosen={label === mood} onClick={() => onChoose(label)}>
            {label}
          </MoodChoice>
        ))}
        <MoodChoice emoji="✏️" isChosen={isOwn} onClick={() => setOwn((typed = '') => typed)}>
          自定义
        </MoodChoice>
      </div>
      {own !== undefined && (
        <Input
          autoFocus
          value={own}
          maxLength={10}
          aria-label="自定义心情"
          placeholder="输入自定义心情..."
          className="mt-2"
          onChange={(event) => setOwn(event.target.value)}
          onBlur={() => onChoose(own)}
          onKeyDown={(event) => {
            if (event.key === 'Enter' && !event.nativeEvent.isComposing) onChoose(own)
          }}
        />
      )}
    </>
  )
}

interface MoodChoiceProps {
  emoji: string
  isChosen: boolean
  onClick: () => void
  children: ReactNode
}

const MoodChoice = ({ emoji, isChosen, onClick, children }: MoodChoiceProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    onClick={onClick}
    className={cn(
      'ui-control grid min-h-14 place-content-center justify-items-center gap-0.5 rounded-inner border border-transparent text-xs',
      isChosen ? 'border-primary-line bg-primary-soft' : 'hover:bg-fill',
    )}
  >
    <span aria-hidden className="text-lg">
      {emoji}
    </span>
    {children}
  </button>
)
