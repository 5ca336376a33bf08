import { CornerDownLeft, Search } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useEffect, useRef, useState, type KeyboardEvent } from 'react'
import { cn } from '@/ui/cn'
import { isComposing } from '@/ui/form/unlessComposing'
import { useOverlayClose } from '@/ui/overlays/useOverlayClose'
import { filterCommandPaletteItems, type CommandPaletteItem } from './commands'

interface CommandPaletteProps {
  /** Text that the user has typed before the palette was loaded. */
  typed: string
  commands: readonly CommandPaletteItem[]
  onClose: () => void
  onSelect: (item: CommandPaletteItem) => void
}

const LIST_ID = 'pc-command-list'

/**
 * The command palette, in which the user types the name of a page to open it. It is a dialog, so that a form or another
 * dialog below it doesn't react to the keys.
 */
export const CommandPalette = (props: CommandPaletteProps) => (
  <Dialog.Root open onOpenChange={props.onClose}>
    <Dialog.Portal>
      <Dialog.Overlay className="fixed inset-0 z-command bg-(--scrim) backdrop-blur-xs" />
      <Panel {...props} />
    </Dialog.Portal>
  </Dialog.Root>
)

function Panel({ typed, commands, onSelect }: CommandPaletteProps) {
  const [query, setQuery] = useState(typed)
  const [selection, setSelection] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  const items = filterCommandPaletteItems(commands, query)
  const selected = Math.min(selection, items.length - 1)

  const { guards, closer } = useOverlayClose({
    // `CommandPaletteHost` returns the focus: it knows which element had it before the palette was loaded.
    onCloseAutoFocus: (event) => event.preventDefault(),
  })
  useEffect(() => {
    list.current?.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' })
  }, [selected, query])

  const press = (event: KeyboardEvent) => {
    if (isComposing(event)) return
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) setSelection(items.length ? (selected + step + items.length) % items.length : 0)
    else if (event.key === 'Enter') {
      const item = items[selected]
      if (item) onSelect(item)
    } else if (event.key !== 'Tab') return
    event.preventDefault()
  }

  return (
    <Dialog.Content
      aria-describedby={undefined}
      data-cmp="CommandPalette"
      data-surface="overlay"
      onKeyDown={press}
      {...guards}
      className="fixed inset-x-0 top-[12vh] z-command mx-auto flex max-h-[68vh] w-[min(640px,calc(100vw-32px))] flex-col overflow-hidden rounded-panel outline-none"
    >
      {closer}
      <Dialog.Title className="sr-only">命令面板</Dialog.Title>
      <div className="flex items-center gap-3 border-b border-border px-4">
        <Search className="size-4.5 shrink-0 text-muted-foreground" aria-hidden="true" />
        <input
          // Focused with the first render, because the user may already be typing.
          autoFocus
          role="combobox"
          aria-label="搜索命令"
          aria-expanded={items.length > 0}
          aria-controls={LIST_ID}
          aria-activedescendant={items[selected] && optionId(items[selected])}
          placeholder="搜索页面、功能或动作…"
          value={query}
          onChange={({ target }) => {
            setQuery(target.value)
            setSelection(0)
          }}
          className="h-13 min-w-0 flex-1 bg-transparent outline-none"
        />
        <kbd className="rounded-sm bg-fill px-1.5 font-sans text-2xs text-muted-foreground">Esc</kbd>
      </div>
      {items.length > 0 ? (
        <div ref={list} id={LIST_ID} role="listbox" aria-label="命令" className="min-h-0 flex-1 overflow-y-auto p-2">
          {items.map((item, index) => (
            <Option
              key={item.id}
              item={item}
              heading={item.group === items[index - 1]?.group ? undefined : item.group}
              isSelected={index === selected}
              onPoint={() => setSelection(index)}
              onSelect={onSelect}
            />
          ))}
        </div>
      ) : (
        <p role="status" className="px-4 py-10 text-center text-sm text-muted-foreground">
          没有匹配的命令
        </p>
      )}
      <footer className="flex gap-4 border-t border-border px-4 py-2 text-2xs text-muted-foreground">
        <span>↑↓ 选择</span>
        <span>Enter 打开</span>
        <span>Esc 关闭</span>
      </footer>
    </Dialog.Content>
  )
}

const optionId = ({ id }: CommandPaletteItem): string => `command-${id.replace(/[^\w-]/g, '_')}`

interface OptionProps {
  item: CommandPaletteItem
  heading?: string
  isSelected: boolean
  onPoint: () => void
  onSelect: (item: CommandPaletteItem) => void
}

function Option({ item, heading, isSelected, onPoint, onSelect }: OptionProps) {
  return (
    <>
      {heading && (
        <p role="presentation" className="px-3 pt-2 pb-1 text-2xs text-muted-foreground">
          {heading}
        </p>
      )}
      <div
        role="option"
        id={optionId(item)}
        aria-selected={isSelected}
        data-command-id={item.id}
        onMouseMove={isSelected ? undefined : onPoint}
        onClick={() => onSelect(item)}
        className={cn(
          'flex h-row cursor-pointer items-center gap-3 rounded-inner px-3',
          isSelected && 'bg-primary-soft',
        )}
      >
        <span className="shrink-0 text-sm">{item.label}</span>
        <span className="min-w-0 flex-1 truncate text-xs text-muted-foreground">{item.hint}</span>
        {isSelected && <CornerDownLeft className="size-4 shrink-0 text-primary" aria-hidden="true" />}
      </div>
    </>
  )
}
