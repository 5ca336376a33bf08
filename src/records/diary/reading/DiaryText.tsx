import { NotebookPen } from 'lucide-react'
import { createContext, useContext, useMemo, type ReactNode } from 'react'
import { InlineCode, PlainCodeBlock } from '@/markdown/MarkdownCode'
import { MarkdownContent } from '@/markdown/MarkdownContent'
import { MarkdownInternalLink } from '@/markdown/MarkdownLinks'
import { MarkdownImage } from '@/markdown/media/MarkdownImage'
import type { MarkdownViews } from '@/markdown/renderMarkdown'
import { SecretChip, SecretSpan } from '@/markdown/secrets/SecretChip'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useOpenDiary } from '../cards/useOpenDiary'
import { copySelection } from './copySelection'
import { matchSourceNoteIds, unmarkSentenceHeadings, type SourceRef } from './sourceNotes'

interface Sources {
  refs?: readonly SourceRef[]
  onOpen: (ids: string[]) => void
}

const SourcesContext = createContext<Sources | undefined>(undefined)

/** A paragraph that the assistant wrote from jottings. A click on the paragraph shows these jottings. */
function DiaryParagraph({ text, children }: { text: string; children: ReactNode }) {
  const sources = useContext(SourcesContext)
  const ids = sources ? matchSourceNoteIds(text, sources.refs) : []
  if (!ids.length) return <p>{children}</p>
  const openUnlessSelecting = () => {
    if (!window.getSelection()?.toString()) sources!.onOpen(ids)
  }
  return (
    // Needs no key handler, because keyboard users have the button inside the paragraph.
    <p className="cursor-pointer" onClick={openUnlessSelecting}>
      {children}
      <button
        type="button"
        aria-label={`查看这一段对应的 ${ids.length} 条随记`}
        onClick={(event) => {
          event.stopPropagation()
          sources!.onOpen(ids)
        }}
        className={`${TOUCH_AREA} ml-1.5 inline-flex h-5 items-center gap-1 rounded-full bg-fill px-2 align-middle font-sans text-2xs text-muted-foreground hover:bg-fill-hover`}
      >
        <NotebookPen size={12} aria-hidden />
        {ids.length}
      </button>
    </p>
  )
}

const DIARY_LINK = /^\/diary-detail\?id=([\w-]{1,64})$/

function DiaryLink(props: { href: string; text: string; children: ReactNode }) {
  const openDiary = useOpenDiary()
  const id = DIARY_LINK.exec(props.href)?.[1]
  if (!id) return <MarkdownInternalLink {...props} />
  return (
    <a
      href={props.href}
      onClick={(event) => {
        event.preventDefault()
        event.stopPropagation()
        openDiary(id, '原始日记', { mode: 'push' })
      }}
    >
      {props.children}
    </a>
  )
}

const VIEWS: MarkdownViews = {
  inlineCode: InlineCode,
  codeBlock: PlainCodeBlock,
  image: MarkdownImage,
  link: DiaryLink,
  secret: SecretChip,
  secretSpan: SecretSpan,
  reference: ({ reference }) => `[[${reference}]]`,
  paragraph: DiaryParagraph,
}

interface DiaryTextProps {
  content: string
  refs?: readonly SourceRef[]
  isByAssistant?: boolean
  onOpenSources: (ids: string[]) => void
}

/** The text of a diary, rendered for reading. */
export function DiaryText({ content, refs, isByAssistant, onOpenSources }: DiaryTextProps) {
  const sources = useMemo(() => ({ refs, onOpen: onOpenSources }), [refs, onOpenSources])
  return (
    <SourcesContext value={sources}>
      <div className="markdown font-serif text-[1.0625rem] leading-reading" onCopy={copySelection}>
        <MarkdownContent
          content={isByAssistant ? unmarkSentenceHeadings(content) : content}
          views={VIEWS}
          warmedPictures={8}
        />
      </div>
    </SourcesContext>
  )
}
