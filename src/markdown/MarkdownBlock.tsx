import { memo, useState } from 'react'
import { completeGrowingText } from './completeGrowingText'
import { removeLinkDefinitions } from './linkDefinitions'
import { parseMarkdown } from './parseMarkdown'
import { prepareMarkdown, type PrepareOptions } from './prepareMarkdown'
import { leafText, renderMarkdown, type MarkdownViews } from './renderMarkdown'
import { advanceFades, NO_FADES } from './streamFades'

interface MarkdownBlockProps extends PrepareOptions {
  text: string
  views: MarkdownViews
  /** The reference link definitions (`[label]: address`) that the block uses. */
  definitions?: string
  /** Newly added text fades in. */
  isFading?: boolean
}

/** One block of a text. While a reply grows, only its last block gets new props and is rendered again. */
export const MarkdownBlock = memo(function MarkdownBlock({
  text,
  views,
  definitions = '',
  isFading,
  isStreaming,
  ...options
}: MarkdownBlockProps) {
  const words = removeLinkDefinitions(isStreaming ? completeGrowingText(text) : text, definitions)
  const tokens = parseMarkdown(prepareMarkdown(words, { ...options, isStreaming }), {
    definitions,
    isGrowing: isStreaming,
  })
  const fades = useFades(isFading ? leafText(tokens) : '')
  return renderMarkdown(tokens, views, isFading ? fades : [], isStreaming)
})

/** Remembers the previous text, so that only newly added text fades in. */
function useFades(text: string) {
  const [memory, setMemory] = useState(NO_FADES)
  if (memory.text === text) return memory.fades
  const next = advanceFades(memory, text)
  setMemory(next)
  return next.fades
}
