/*
 * Shows release notes as a scrollable list in which each entry may carry a coloured tag. The
 * parser can turn one note into several entries, and these are joined into a single list.
 */
import { cn } from '@/ui/cn'
import { parseReleaseNotes } from './parseReleaseNotes'

const GREEN = 'bg-success-soft text-success'
const BLUE = 'bg-info-soft text-info'

/**
 * A tag that is missing here is still shown, in a neutral grey tone.
 */
const RELEASE_NOTE_TAG_TONES = new Map([
  ['新增', GREEN],
  ['新功能', GREEN],
  ['优化', BLUE],
  ['改进', BLUE],
  ['修复', 'bg-warning-soft text-warning'],
  ['移除', 'bg-destructive-soft text-destructive'],
])

export function ReleaseNotesList({ notes }: { notes: readonly string[] }) {
  const entries = notes.flatMap(parseReleaseNotes)
  // Without entries nothing is rendered, so no empty list takes up space in the dialog.
  if (!entries.length) return null
  return (
    <ul className="max-h-[42vh] w-full space-y-2 overflow-y-auto text-left text-sm">
      {entries.map(({ tag, text }, index) => (
        <li key={index} className="flex items-start gap-2">
          <span aria-hidden className="mt-2.25 size-1 shrink-0 rounded-full bg-muted-foreground" />
          {tag && (
            <span
              className={cn(
                'shrink-0 rounded-full px-2 text-xs leading-5.5',
                RELEASE_NOTE_TAG_TONES.get(tag) ?? 'bg-fill text-muted-foreground',
              )}
            >
              {tag}
            </span>
          )}
          <span className="min-w-0 wrap-anywhere">{text}</span>
        </li>
      ))}
    </ul>
  )
}
