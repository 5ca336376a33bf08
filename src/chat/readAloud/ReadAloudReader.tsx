/*
 * Renders the text of one message as tappable paragraphs and follows the voice through them. Three
 * things share one scale of character offsets: where a paragraph starts, where the speech limit
 * lies and how far the reading has come. The store's state yields the active paragraph, and an
 * effect scrolls it into view when it changes. A tap passes the paragraph's start to
 * `readAloud.playFromOffset`.
 */
import { Fragment, useEffect, useRef } from 'react'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'
import { cn } from '@/ui/cn'
import { readAloud } from './readAloud'
import { findReadAloudBlockIndex, splitReadAloudBlocks, spokenOffset } from './readAloudBlocks'
import { collapseWhitespace, READ_ALOUD_MAX_CHARS, truncateForSpeech } from './speechText'
import { useReadAloudStore } from './useReadAloudStore'

interface ReadAloudReaderProps {
  messageId: string
  text: string
  /** Height of the lower part of the list that is covered by other elements, in pixels. */
  bottomInset?: number
}

/** If the current paragraph is closer than this to the edge of the view, it is scrolled to the middle. */
const EDGE_PX = 48

/** Shows the full text in paragraphs. A tap on a paragraph continues reading from there. */
export function ReadAloudReader({ messageId, text, bottomInset = 0 }: ReadAloudReaderProps) {
  const list = useRef<HTMLDivElement>(null)
  const activeBlock = useRef<HTMLButtonElement>(null)
  const blocks = splitReadAloudBlocks(text)
  // Measured after collapsing whitespace, so the paragraph starts compared with it must be counted
  // in the collapsed text as well.
  const limit = truncateForSpeech(collapseWhitespace(text)).text.length
  // Is -1 if the whole text fits, which matches no index, so the note about the limit isn't shown.
  const firstBeyond = blocks.findIndex(({ start }) => start >= limit)
  // The selector returns a plain index, so progress within the same paragraph doesn't render the
  // list again. It is -1 while another message is being read.
  const active = useReadAloudStore((state) =>
    state.status !== 'idle' && state.messageId === messageId
      ? findReadAloudBlockIndex(blocks, spokenOffset(state))
      : -1,
  )

  useEffect(() => {
    const frame = list.current
    const block = activeBlock.current
    if (!frame || !block || active < 0) return
    const edges = frame.getBoundingClientRect()
    const { top, bottom, height } = block.getBoundingClientRect()
    // For a list from 100 to 700 with an inset of 100, a paragraph between 148 and 552 stays where
    // it is. This avoids scrolling at every change of paragraph.
    if (top >= edges.top + EDGE_PX && bottom <= edges.bottom - bottomInset - EDGE_PX) return
    // In that list, a paragraph 80 high should start (600 - 100 - 80) / 2 = 210 below the top. If
    // its top is at 640 and nothing is scrolled yet, the list scrolls to 640 - 100 - 210 = 330.
    const middle = (edges.height - bottomInset - height) / 2
    frame.scrollTo({ top: Math.max(0, frame.scrollTop + top - edges.top - middle), behavior: 'smooth' })
  }, [active, bottomInset])

  return (
    <div
      ref={list}
      style={{ paddingBottom: bottomInset + 16 }}
      className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-2 pt-3"
    >
      {blocks.length ? (
        <p className="px-3 pb-2 text-xs text-muted-foreground">点按任意段落，从那里开始朗读；播报中会自动高亮。</p>
      ) : (
        <p className="py-16 text-center text-sm text-muted-foreground">没有可朗读的文字。</p>
      )}
      {blocks.map(({ key, text: words, start }, index) => {
        const isActive = index === active
        // Only the start counts: a paragraph that begins before the limit and runs past it can
        // still be tapped.
        const isBeyond = start >= limit
        return (
          <Fragment key={key}>
            {index === firstBeyond && (
              <p className="px-3 pt-4 pb-2 text-xs text-muted-foreground">
                以下内容超出朗读上限（{READ_ALOUD_MAX_CHARS}字），只展示不朗读。
              </p>
            )}
            <button
              ref={isActive ? activeBlock : undefined}
              type="button"
              disabled={isBeyond}
              title={isBeyond ? undefined : '从这一段开始朗读'}
              aria-current={isActive || undefined}
              onClick={() => readAloud.playFromOffset(messageId, text, start)}
              className={cn(
                'relative block min-h-touch w-full rounded-inner px-3 py-2 text-left text-base leading-reading wrap-anywhere whitespace-pre-wrap',
                'before:absolute before:inset-y-2.5 before:left-0 before:w-0.75 before:rounded-full',
                isBeyond ? 'text-muted-foreground' : 'hover:bg-fill',
                isActive && 'bg-primary-soft before:bg-primary hover:bg-primary-soft',
              )}
            >
              {maskSecretsInText(words)}
            </button>
          </Fragment>
        )
      })}
    </div>
  )
}
