import {
  Bold,
  ChevronDown,
  Ellipsis,
  Highlighter,
  Italic,
  List,
  ListOrdered,
  Redo2,
  Strikethrough,
  Underline,
  Undo2,
  type LucideIcon,
} from 'lucide-react'
import { useEffect, useRef, useState, type PointerEvent } from 'react'
import { useStore } from 'zustand'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { MENU_CLASS, MENU_ITEM_CLASS } from '@/ui/menus/menuClasses'
import { useMenuState } from '@/ui/menus/useMenuState'
import type { DiaryTextEditor } from './DiaryTextEditor'
import { DiaryVoiceButton } from './DiaryVoiceButton'
import type { TextMark } from './formattedText'
import type { ListKind } from './textLists'

const MARKS: [TextMark, string, LucideIcon][] = [
  ['bold', '加粗', Bold],
  ['italic', '斜体', Italic],
  ['underline', '下划线', Underline],
]
const FURTHER_MARKS: [TextMark, string, LucideIcon][] = [
  ['strike', '删除线', Strikethrough],
  ['highlight', '高亮', Highlighter],
]
const LISTS: [ListKind, string, LucideIcon][] = [
  ['bullet', '无序列表', List],
  ['ordered', '有序列表', ListOrdered],
]

interface Tool {
  id: string
  label: string
  title?: string
  icon: LucideIcon
  isActive?: boolean
  isDisabled?: boolean
  run: () => void
}

/** Pressing a button leaves the focus in the text, so that the phone's keyboard stays open. */
const keepFocus = (event: PointerEvent | React.MouseEvent) => event.preventDefault()

/** The toolbar below the text, above the phone's keyboard. */
export function DiaryToolbar({ editor }: { editor: DiaryTextEditor }) {
  const formats = useStore(editor.formats)
  const markTool = ([id, label, icon]: [TextMark, string, LucideIcon]): Tool => ({
    id,
    label,
    icon,
    isActive: formats.active.includes(id),
    isDisabled: !formats.canMark,
    run: () => editor.toggleMark(id),
  })
  const lists = LISTS.map(([id, label, icon]) => ({
    id,
    label,
    icon,
    isActive: formats.list === id,
    isDisabled: formats.hasSelection,
    run: () => editor.toggleList(id),
  }))
  const furtherMarks = FURTHER_MARKS.map(markTool)
  const steps: Tool[] = [
    { id: 'undo', label: '撤销', title: '撤销 (Ctrl+Z)', icon: Undo2, run: editor.undo },
    { id: 'redo', label: '重做', title: '重做 (Ctrl+Y)', icon: Redo2, run: editor.redo },
  ]
  return (
    <div
      role="toolbar"
      aria-label="文字格式"
      data-keep-clear="edge"
      onMouseDown={keepFocus}
      className="shrink-0 border-t border-border pb-[max(var(--safe-area-bottom),.5rem)]"
    >
      <div className="mx-auto flex max-w-[calc(38rem+2*var(--gutter))] items-center gap-1 px-[calc(var(--gutter)-.5rem)] pt-2">
        <Tools tools={MARKS.map(markTool)} />
        <Divider />
        <Tools tools={lists} />
        <div className="contents max-sm:hidden">
          <Divider />
          <Tools tools={furtherMarks} />
          <Divider />
          <Tools tools={steps} />
        </div>
        <MoreTools groups={[furtherMarks, steps]} />
        <span className="grow" />
        <DiaryVoiceButton onText={(text) => editor.insert(text)} />
      </div>
    </div>
  )
}

const Divider = () => <span aria-hidden className="mx-1 h-5 w-px bg-border" />

const Tools = ({ tools }: { tools: readonly Tool[] }) =>
  tools.map(({ id, label, title = label, icon: Icon, isActive, isDisabled, run }) => (
    <button
      key={id}
      type="button"
      title={title}
      aria-label={label}
      aria-pressed={isActive}
      disabled={isDisabled}
      onClick={run}
      className={cn(
        // The buttons may shrink, because with the largest font size a narrow window has no room for all of them.
        'ui-control grid h-9 w-9 min-w-6 place-items-center rounded-inner text-muted-foreground hover:bg-fill',
        TOUCH_AREA,
        isActive && 'bg-primary-soft text-foreground',
      )}
    >
      <Icon size={20} aria-hidden />
    </button>
  ))

/**
 * A menu with the tools that don't fit into a narrow toolbar. The app's `DropdownMenu` would take the focus from the
 * text.
 */
function MoreTools({ groups }: { groups: readonly (readonly Tool[])[] }) {
  const { open, onOpenChange, closer } = useMenuState()
  const menu = useRef<HTMLDivElement>(null)
  const [close] = useState(() => () => onOpenChange(false))
  useEffect(() => {
    if (!open) return undefined
    const closeOutside = (event: globalThis.PointerEvent) => {
      if (!menu.current?.contains(event.target as Node)) close()
    }
    document.addEventListener('pointerdown', closeOutside)
    return () => document.removeEventListener('pointerdown', closeOutside)
  }, [open, close])
  return (
    <div
      ref={menu}
      className="relative sm:hidden"
      onKeyDown={(event) => {
        if (event.key === 'Escape') close()
      }}
    >
      {closer}
      <button
        type="button"
        aria-label="更多"
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => onOpenChange(!open)}
        className={cn(TOUCH_AREA, 'ui-control flex h-9 items-center gap-0.5 rounded-inner px-2 text-muted-foreground')}
      >
        <Ellipsis size={20} aria-hidden />
        <ChevronDown size={14} aria-hidden className={cn('transition-transform', open && 'rotate-180')} />
      </button>
      {open && (
        <div
          role="menu"
          data-surface="overlay"
          className={cn(MENU_CLASS, 'absolute right-0 bottom-full z-command mb-2 w-40')}
        >
          {groups.map((tools, at) => (
            <div key={at} role="group" className={cn(at > 0 && 'mt-1 border-t border-border pt-1')}>
              {tools.map(({ id, label, title, icon: Icon, isActive, isDisabled, run }) => (
                <button
                  key={id}
                  type="button"
                  role="menuitem"
                  title={title}
                  disabled={isDisabled}
                  onClick={() => {
                    run()
                    close()
                  }}
                  className={cn(MENU_ITEM_CLASS, 'w-full text-left hover:bg-fill', isActive && 'bg-primary-soft')}
                >
                  <Icon aria-hidden />
                  {label}
                </button>
              ))}
            </div>
          ))}
        </div>
      )}
    </div>
  )
}
