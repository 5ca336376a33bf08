import { X } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { TagsApi } from '@/services/TagsApi'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { unlessComposing } from '@/ui/form/unlessComposing'
import { offerTags, tagForEnter } from './chooseTag'

interface DiaryTagInputProps {
  tags: readonly string[]
  onChange: (tags: string[]) => void
}

/** The tags of a diary, and a field for the next one. */
export function DiaryTagInput({ tags, onChange }: DiaryTagInputProps) {
  const [all, setAll] = useState<string[]>([])
  const [query, setQuery] = useState('')
  const [isOpen, setIsOpen] = useState(false)
  const field = useRef<HTMLDivElement>(null)
  const listId = useId()
  useEffect(() => {
    TagsApi.getAll().then(
      (found) => setAll(found.map(({ name }) => name)),
      (failure: unknown) => appLogger.error('[CreateDiary] Failed to load tags', { error: failureText(failure) }),
    )
  }, [])

  const close = () => {
    setIsOpen(false)
    setQuery('')
  }
  const add = (name: string | undefined) => {
    if (name && !tags.includes(name)) onChange([...tags, name])
    close()
  }
  const { names, newName } = offerTags(all, tags, query)
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-2">
      {tags.map((tag) => (
        <span key={tag} className="inline-flex h-6.5 max-w-full items-center gap-1 rounded-full bg-fill pl-2.5 text-xs">
          <span className="truncate">#{tag}</span>
          <button
            type="button"
            aria-label={`移除标签 ${tag}`}
            onClick={() => onChange(tags.filter((each) => each !== tag))}
            className={cn(TOUCH_AREA, 'grid size-6 place-items-center text-muted-foreground')}
          >
            <X size={12} aria-hidden />
          </button>
        </span>
      ))}
      <div
        ref={field}
        className="relative"
        onBlur={(event) => {
          if (!field.current?.contains(event.relatedTarget)) close()
        }}
      >
        <input
          value={query}
          size={8}
          placeholder="+ 标签"
          aria-label="添加标签"
          role="combobox"
          aria-expanded={isOpen}
          aria-controls={listId}
          aria-autocomplete="list"
          enterKeyHint="done"
          className="h-6.5 w-24 bg-transparent text-xs outline-none placeholder:text-muted-foreground"
          onFocus={() => setIsOpen(true)}
          onChange={(event) => {
            setQuery(event.target.value)
            setIsOpen(true)
          }}
          onKeyDown={unlessComposing((event) => {
            if (event.key === 'Enter') {
              event.preventDefault()
              if (query.trim()) add(tagForEnter(all, tags, query))
            }
            if (event.key === 'Escape') close()
          })}
        />
        {isOpen && (names.length > 0 || newName) && (
          <div
            id={listId}
            role="listbox"
            aria-label="标签"
            data-surface="overlay"
            className="pop absolute top-full left-0 z-overlay mt-1 max-h-[200px] w-44 overflow-y-auto rounded-card p-1"
            // Keeps the focus in the field, so that the phone's keyboard stays open.
            onMouseDown={(event) => event.preventDefault()}
          >
            {(newName ? [newName] : names).map((name) => (
              <button
                key={name}
                type="button"
                role="option"
                aria-selected={false}
                onClick={() => add(name)}
                className="flex min-h-9 w-full items-center rounded-inner px-2.5 text-left text-sm hover:bg-fill pointer-coarse:min-h-touch"
              >
                <span className="truncate">{newName ? `新建 “${name}”` : name}</span>
              </button>
            ))}
          </div>
        )}
      </div>
    </div>
  )
}
