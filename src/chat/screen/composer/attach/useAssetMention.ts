import { FileText, HardDrive, type LucideIcon } from 'lucide-react'
import { useEffect, useEffectEvent, useState, type KeyboardEvent, type RefObject } from 'react'
import type { ChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import { isComposing } from '@/ui/form/unlessComposing'

interface MentionItem {
  id: string
  icon: LucideIcon
  label: string
  description: string
  run: () => void
}

/** An "@" in the text. It opens a menu for attaching files. The text typed after it filters the entries. */
interface Mention {
  /** Index of the "@" in the text. */
  start: number
  query: string
}

interface AssetMentionOptions {
  attachments: ChatAttachments | undefined
  text: string
  setText: (text: string) => void
  field: RefObject<HTMLTextAreaElement | null>
}

/** The entries of the menu that "@" opens. There are none where files of the drive can't be attached. */
const mentionItems = ({ sources, open }: ChatAttachments): MentionItem[] =>
  sources.includes('drive')
    ? [
        {
          id: 'upload',
          icon: FileText,
          label: '上传文件或图片',
          description: '从本地选择文件、图片或视频',
          run: () => open('files'),
        },
        {
          id: 'drive',
          icon: HardDrive,
          label: '选择网盘文件',
          description: '引用网盘里的图片、视频、音频、文档和网页',
          run: () => open('drive'),
        },
      ]
    : []

/**
 * Returns a mention if the user has just typed an "@" at the start of a word. An "@" in a pasted text does not count.
 */
function openedMention(before: string, after: string, caret: number): Mention | null {
  const isTyped = after.length === before.length + 1 && after.slice(0, caret - 1) + after.slice(caret) === before
  const isFree = caret === 1 || /\s/.test(after[caret - 2] ?? '')
  return isTyped && after[caret - 1] === '@' && isFree ? { start: caret - 1, query: '' } : null
}

/**
 * The mention after a change of the text, or null if it has ended. White space ends it, except for the spaces that an
 * input method puts between the syllables of an unfinished word.
 */
function continuedMention({ start }: Mention, text: string, caret: number, isInWord: boolean): Mention | null {
  const query = text.slice(start + 1, caret)
  return text[start] === '@' && caret > start && (isInWord || !/\s/.test(query)) ? { start, query } : null
}

/** Typing "@" opens a menu with ways to attach a file. */
export function useAssetMention({ attachments, text, setText, field }: AssetMentionOptions) {
  const [mention, setMention] = useState<Mention | null>(null)
  const [active, setActive] = useState(0)
  const items = attachments ? mentionItems(attachments) : []
  const wanted = mention?.query.trim().toLowerCase() ?? ''
  const found = items.filter(({ label, description }) => `${label}${description}`.toLowerCase().includes(wanted))
  const activeIndex = Math.min(active, Math.max(0, found.length - 1))
  const isOpen = mention !== null && items.length > 0

  const close = () => {
    setMention(null)
    setActive(0)
  }
  const closeBeside = useEffectEvent(({ target }: Event) => {
    const row = field.current?.closest('[data-chat-dock-input]')
    if (!row?.contains(target as Node)) close()
  })
  useEffect(() => {
    if (!isOpen) return
    const listener = (event: Event) => closeBeside(event)
    document.addEventListener('pointerdown', listener, true)
    return () => document.removeEventListener('pointerdown', listener, true)
  }, [isOpen])
  const choose = (item: MentionItem) => {
    const caret = field.current?.selectionStart ?? 0
    const { start } = mention!
    setText(text.slice(0, start) + text.slice(Math.max(caret, start + 1)))
    close()
    field.current?.blur()
    item.run()
  }

  return {
    isOpen,
    items: found,
    activeIndex,
    setActive,
    choose,
    close,
    /** Called with every change of the text. */
    follow: (next: string, caret: number, isInWord: boolean) => {
      if (!items.length) return
      setMention(mention ? continuedMention(mention, next, caret, isInWord) : openedMention(text, next, caret))
    },
    /** Returns true when the menu has handled the key. */
    handleKey: (event: KeyboardEvent): boolean => {
      if (!isOpen || isComposing(event)) return false
      if (event.key === 'Escape') close()
      else if (event.key === 'ArrowDown') setActive((activeIndex + 1) % Math.max(1, found.length))
      else if (event.key === 'ArrowUp') setActive((activeIndex - 1 + found.length) % Math.max(1, found.length))
      else if (event.key === 'Enter' && !event.shiftKey && found[activeIndex]) choose(found[activeIndex])
      else return false
      event.preventDefault()
      return true
    },
  }
}
