import { Brain, Check, ChevronRight, Lightbulb, LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import type { ChatThinking } from '@/chat/engine/types'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { distinctSteps, parseProcessingSteps } from './parseProcessingSteps'

/**
 * The steps that the assistant takes for a reply. Shows the latest one while it works, and all of them afterwards. A
 * click opens the full list.
 */
export function ProcessingSteps({ content, isStreaming, isComplete }: ChatThinking) {
  const [isOpen, setIsOpen] = useState(false)
  if (isComplete && content.startsWith('📝'))
    return (
      <div data-thinking-hint className="flex w-full gap-2 rounded-card bg-fill p-3 text-sm">
        <Lightbulb size={16} aria-hidden className="mt-0.75 shrink-0 text-primary" />
        <p className="min-w-0 whitespace-pre-line">{content}</p>
      </div>
    )

  const steps = parseProcessingSteps(content)
  if (!isStreaming && !steps.length) return null
  const distinct = distinctSteps(steps)
  const status = isStreaming ? '正在分析你的请求…' : '本次处理已结束'
  const summaries = isStreaming
    ? steps.slice(-1).map(({ summary }) => summary)
    : [...new Set(distinct.map(({ summary }) => summary))]
  const StateIcon = isStreaming ? LoaderCircle : isComplete ? Check : Brain
  return (
    <>
      <button
        type="button"
        data-thinking-panel
        data-surface="content"
        aria-label="查看处理过程"
        aria-expanded={isOpen}
        className="flex w-full min-w-0 items-center gap-2.5 rounded-card bg-card px-3 py-2.5 text-left"
        onClick={() => setIsOpen(true)}
      >
        <StateIcon
          size={16}
          aria-hidden
          className={
            isStreaming ? 'shrink-0 animate-spin text-primary' : isComplete ? 'shrink-0 text-success' : 'shrink-0'
          }
        />
        <span className="min-w-0 flex-1">
          <span className="block text-sm">{isStreaming ? '正在处理...' : '处理完成'}</span>
          <span className="block truncate text-xs text-muted-foreground">{summaries.join(' · ') || status}</span>
        </span>
        <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </button>
      <BottomSheet open={isOpen} onClose={() => setIsOpen(false)} title="处理过程" ariaLabel="处理过程">
        {distinct.length ? (
          <ol className="flex flex-col gap-3 px-gutter pb-4 text-sm">
            {distinct.map(({ summary, titles }, index) => (
              <li key={index} className="flex gap-3">
                <span className="w-4 shrink-0 text-right text-muted-foreground tabular-nums">{index + 1}</span>
                <div className="min-w-0">
                  {summary}
                  {titles.length > 0 && (
                    <ul className="mt-1 flex flex-col gap-0.5 pl-3 text-xs text-muted-foreground">
                      {titles.map((title, place) => (
                        <li key={place}>{title}</li>
                      ))}
                    </ul>
                  )}
                </div>
              </li>
            ))}
          </ol>
        ) : (
          <p className="px-gutter pb-4 text-sm text-muted-foreground">{status}</p>
        )}
      </BottomSheet>
    </>
  )
}
