import { MarkdownDiagram } from './diagrams/MarkdownDiagram'
import { MarkdownBlock } from './MarkdownBlock'
import { MarkdownPictures } from './MarkdownPictures'
import { removeToolCalls, type PrepareOptions } from './prepareMarkdown'
import type { MarkdownViews } from './renderMarkdown'
import { splitDiagramBlocks, splitMarkdownBlocks, splitMarkdownImageRuns } from './splitMarkdown'

interface MarkdownContentProps extends PrepareOptions {
  content: string
  views: MarkdownViews
}

/** How many blocks at the end of a growing text still fade. */
const FADING_BLOCKS = 2

/** A whole markdown text: diagrams, strips of pictures, and blocks of words that are read one by one. */
export function MarkdownContent({ content, views, isStreaming, ...options }: MarkdownContentProps) {
  const parts = splitDiagramBlocks(removeToolCalls(content).trim())
  return parts.map((part, index) => {
    if (part.kind === 'diagram') return <MarkdownDiagram key={`mmd-${index}`} code={part.code} />
    const isLastPart = isStreaming && index === parts.length - 1
    return splitMarkdownImageRuns(part.text).map((segment, position, segments) => {
      const key = `text-${index}-${segment.stableId}`
      if (segment.type === 'images') return <MarkdownPictures key={key} pictures={segment.images} />
      const blocks = splitMarkdownBlocks(segment.content.join('\n'))
      return blocks.map((text, place) => (
        <MarkdownBlock
          key={`${key}-${place}`}
          text={text}
          views={views}
          isStreaming={isLastPart && place >= blocks.length - FADING_BLOCKS}
          hasCaret={isLastPart && position === segments.length - 1 && place === blocks.length - 1}
          {...options}
        />
      ))
    })
  })
}
