import { Check } from 'lucide-react'
import { Suspense, useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { formatDateKeyLabel } from '@/core/text/dateTexts'
import { Button } from '@/ui/form/Button'
import { MessageCardShell } from '../../MessageCardShell'
import { drawTodoDraftSheet } from './todoDraftSheetSlot'

/** A todo that the assistant suggests. The user can edit it in the usual form before it is created. */
export function TodoDraftSuggestion({ text, date }: { text: string; date: string }) {
  const [isOpen, setIsOpen] = useState(false)
  const [isCreated, setIsCreated] = useState(false)
  const today = useToday()
  const isPast = date < today
  return (
    <MessageCardShell inChat className="flex flex-col gap-2.5">
      <p className="font-semibold">待办草稿</p>
      <div>
        <p className="whitespace-pre-line">{text}</p>
        <p className="text-xs text-muted-foreground">
          {formatDateKeyLabel(date, today)}
          {isPast && ' · 日期已过'}
        </p>
      </div>
      {isCreated ? (
        <p role="status" className="flex min-h-touch items-center gap-1.5 text-muted-foreground">
          <Check size={16} aria-hidden />
          已加入待办
        </p>
      ) : (
        <Button
          variant="secondary"
          className="min-h-touch self-start"
          disabled={isPast}
          onClick={() => setIsOpen(true)}
        >
          编辑待办草稿
        </Button>
      )}
      {isOpen && (
        <Suspense>
          {drawTodoDraftSheet({
            open: true,
            onClose: () => setIsOpen(false),
            goals: [],
            selectedDate: date,
            initialTitle: text,
            onCreated: () => setIsCreated(true),
          })}
        </Suspense>
      )}
    </MessageCardShell>
  )
}
