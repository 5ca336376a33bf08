import { memo, useState } from 'react'
import { parseMarkdown } from './parseMarkdown'
import { prepareMarkdown, type PrepareOptions } from './prepareMarkdown'
import { leafText, renderMarkdown, type MarkdownViews } from './renderMarkdown'
import { advanceFades, NO_FADES } from './streamFades'

interface MarkdownBlockProps extends PrepareOptions {
  text: string
  views: MarkdownViews
  /** The next letters will appear at its end. */
  hasCaret?: boolean
}

/** One block of a text. While a reply grows, only its last block gets new props. */
export const MarkdownBlock = memo(function MarkdownBlock({
  text,
  views,
  hasCaret,
  isStreaming,
  ...options
}: MarkdownBlockProps) {
  const tokens = parseMarkdown(prepareMarkdown(text, { ...options, isStreaming }))
  const fades = useFades(isStreaming ? leafText(tokens) : '')
  return renderMarkdown(tokens, views, isStreaming ? fades : [], hasCaret)
})

/** Remembers what stood here, so that only added letters fade in. */
function useFades(text: string) {
  const [memory, setMemory] = useState(NO_FADES)
  if (memory.text === text) return memory.fades
  const next = advanceFades(memory, text)
  setMemory(next)
  return next.fades
}
