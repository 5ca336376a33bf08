import {
  ChevronRight,
  FileArchive,
  FileCode,
  FileImage,
  FileText,
  Folder,
  FolderOpen,
  RotateCw,
  type LucideIcon,
} from 'lucide-react'
import { memo, useEffect, useMemo, useRef, useState, type KeyboardEvent } from 'react'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { WorkspaceEntry } from '@/services/ProjectConversationApi'
import { cn } from '@/ui/cn'
import { useVirtualRows } from '@/ui/lists/useVirtualRows'
import { useStableHandlers } from '@/ui/useStableHandlers'
import type { FolderLevel } from './ProjectFolder'
import { parentRow, ROOT, treeRows, type TreeRow } from './treeRows'

interface ProjectFileTreeProps {
  entries: readonly WorkspaceEntry[]
  levels: ReadonlyMap<string, FolderLevel>
  onOpenFolder: (path: string) => void
  onOpenFile: (file: { path: string; name: string; size?: number }) => void
}

const idOf = ({ id }: TreeRow) => id

/** A tree of folders that are loaded level by level, with keyboard navigation. */
export function ProjectFileTree({ entries, levels, onOpenFolder, onOpenFile }: ProjectFileTreeProps) {
  const [opened, setOpened] = useState<ReadonlySet<string>>(() => new Set([ROOT]))
  const [chosen, setChosen] = useState<string>()
  const [focused, setFocused] = useState(ROOT)
  const list = useRef<HTMLUListElement>(null)
  /** The row that gets the focus as soon as it is rendered. */
  const toFocus = useRef<string>(undefined)
  const rows = useMemo(() => treeRows({ entries, levels, opened }), [entries, levels, opened])
  const { drawn, tail, show } = useVirtualRows(rows, { keyOf: idOf, idOf, idAttribute: 'data-row', opensAt: 'start' })
  // The Tab key moves the focus to this row only. The arrow keys move it to the others.
  const tabStop = drawn.some(({ id }) => id === focused) ? focused : drawn[0]?.id

  const focus = (id: string) => {
    const element = list.current?.querySelector<HTMLElement>(`[data-row="${CSS.escape(id)}"]`)
    element?.focus()
    toFocus.current = element ? undefined : id
  }
  useEffect(() => {
    if (toFocus.current !== undefined) focus(toFocus.current)
  })

  const toggle = ({ id, isOpen }: TreeRow) => {
    setOpened((known) => new Set(isOpen ? [...known].filter((path) => path !== id) : [...known, id]))
    if (!isOpen && id !== ROOT) onOpenFolder(id)
  }
  const press = (row: TreeRow) => {
    setFocused(row.id)
    if (row.kind === 'dir') toggle(row)
    else if (row.retries !== undefined) onOpenFolder(row.retries)
    else if (row.kind === 'file') {
      setChosen(row.id)
      onOpenFile({ path: row.id, name: row.name, size: row.size })
    }
  }
  const go = (row: TreeRow | undefined) => {
    if (!row) return
    setFocused(row.id)
    focus(row.id)
    if (toFocus.current !== undefined) show(row.id)
  }
  const walk = (event: KeyboardEvent) => {
    const from = (event.target as HTMLElement).closest<HTMLElement>('[data-row]')?.dataset.row
    const at = rows.findIndex(({ id }) => id === from)
    const row = rows[at]
    if (!row) return
    const moves: Partial<Record<string, () => void>> = {
      ArrowDown: () => go(rows[at + 1]),
      ArrowUp: () => go(rows[at - 1]),
      Home: () => go(rows[0]),
      End: () => go(rows.at(-1)),
      ArrowRight: () => (row.kind === 'dir' && !row.isOpen ? toggle(row) : row.isOpen && go(rows[at + 1])),
      ArrowLeft: () => (row.isOpen ? toggle(row) : go(parentRow(rows, at))),
      Enter: () => press(row),
      ' ': () => press(row),
    }
    const move = moves[event.key]
    if (!move || event.ctrlKey || event.metaKey || event.altKey) return
    event.preventDefault()
    move()
  }
  const handlers = useStableHandlers({ press })
  return (
    <ul ref={list} role="tree" aria-label="项目文件" onKeyDown={walk} className="-mx-2">
      {drawn.map((row) => (
        <Row
          key={row.id}
          {...row}
          isChosen={row.id === chosen}
          isFocused={row.id === tabStop}
          onPress={handlers.press}
        />
      ))}
      {tail}
    </ul>
  )
}

interface RowProps extends TreeRow {
  isChosen: boolean
  isFocused: boolean
  onPress: (row: TreeRow) => void
}

const BEFORE_ICON = 'grid h-full w-6 shrink-0 place-items-center text-muted-foreground'

const Row = memo(function Row({ isChosen, isFocused, onPress, ...row }: RowProps) {
  const { id, name, level, kind, size, isOpen, retries } = row
  const isNote = kind === 'note'
  return (
    <li
      role="treeitem"
      data-row={id}
      aria-level={level}
      aria-expanded={isOpen}
      aria-selected={isChosen}
      tabIndex={isFocused ? 0 : -1}
      onClick={() => onPress(row)}
      style={{ paddingLeft: (level - 1) * 12 + 4 }}
      className={cn(
        'flex h-touch cursor-pointer items-center gap-2 rounded-inner pr-3 -outline-offset-2 hover:bg-fill md:h-9 md:text-sm',
        isChosen && 'bg-primary-soft ring-1 ring-primary-line ring-inset',
        isNote && 'text-xs text-muted-foreground md:text-xs',
        isNote && retries === undefined && 'cursor-default hover:bg-transparent',
      )}
    >
      {kind === 'dir' ? (
        // The row handles the click.
        <button type="button" tabIndex={-1} aria-label={isOpen ? '折叠目录' : '展开目录'} className={BEFORE_ICON}>
          <ChevronRight size={16} aria-hidden className={cn(isOpen && 'rotate-90')} />
        </button>
      ) : (
        <span className={BEFORE_ICON} />
      )}
      {(!isNote || retries !== undefined) && <RowIcon {...row} />}
      <span className={cn('min-w-0 flex-1 truncate', id === ROOT && 'font-semibold')}>{name}</span>
      {size !== undefined && (
        <span className="shrink-0 text-xs text-muted-foreground tabular-nums">{formatFileSize(size)}</span>
      )}
    </li>
  )
})

/** Icons by file extension. All other files get the icon of a text file. */
const KINDS: readonly (readonly [RegExp, LucideIcon])[] = [
  [/\.(png|jpe?g|gif|webp|bmp|avif|svg|ico)$/i, FileImage],
  [/\.(zip|tar|gz|tgz|bz2|xz|rar|7z)$/i, FileArchive],
  [
    /\.([mc]?[jt]s|[jt]sx|s?css|less|html?|vue|svelte|py|go|rs|java|kt|swift|[ch]|[ch]pp|cs|php|rb|sh|bash|ps1|sql|jsonc?|ya?ml|toml|xml)$/i,
    FileCode,
  ],
]

function RowIcon({ kind, name, isOpen }: TreeRow) {
  const look = { size: 20, strokeWidth: 1.5, 'aria-hidden': true, className: 'shrink-0' }
  if (kind === 'dir') return isOpen ? <FolderOpen {...look} /> : <Folder {...look} />
  if (kind === 'note') return <RotateCw {...look} size={14} />
  const [, Icon] = KINDS.find(([ending]) => ending.test(name)) ?? [undefined, FileText]
  return <Icon {...look} className="shrink-0 text-muted-foreground" />
}
