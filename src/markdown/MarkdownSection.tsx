import { memo } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { RenderErrorCatcher } from '@/shell/errors/RenderErrorCatcher'
import { MarkdownDiagram } from './diagrams/MarkdownDiagram'
import { definitionsFor } from './linkDefinitions'
import { MarkdownBlock } from './MarkdownBlock'
import { MarkdownPictures } from './MarkdownPictures'
import { removeToolCalls, type PrepareOptions } from './prepareMarkdown'
import type { MarkdownViews } from './renderMarkdown'
import { SecretAwareText } from './secrets/SecretAwareText'
import { markdownBlocks, splitDiagramBlocks, splitMarkdownImageRuns } from './splitMarkdown'

interface MarkdownSectionProps extends PrepareOptions {
  text: string
  views: MarkdownViews
  /** The reference link definitions of the whole text. */
  definitions: readonly string[]
}

/** How many blocks at the end of a growing text may fade in. */
const FADING_BLOCKS = 2

/** A section of a text: diagrams, strips of pictures, and blocks of markdown that are parsed one by one. */
export const MarkdownSection = memo(function MarkdownSection(props: MarkdownSectionProps) {
  const { text } = props
  return (
    <RenderErrorCatcher
      fallback={() => (
        <p className="whitespace-pre-wrap">
          <SecretAwareText text={text} />
        </p>
      )}
      onCatch={(error) =>
        appLogger.error('[Markdown] A text could not be drawn, its source is shown', { error: error.message })
      }
    >
      <SectionContent {...props} />
    </RenderErrorCatcher>
  )
})

function SectionContent({ text: source, views, definitions, isStreaming, ...options }: MarkdownSectionProps) {
  const parts = splitDiagramBlocks(removeToolCalls(source))
  return parts.map((part, index) => {
    if (part.kind === 'diagram') return <MarkdownDiagram key={`mmd-${index}`} code={part.code} />
    const isLastPart = isStreaming && index === parts.length - 1
    return splitMarkdownImageRuns(part.text).map((segment, position, segments) => {
      const key = `text-${index}-${segment.stableId}`
      if (segment.type === 'images') return <MarkdownPictures key={key} pictures={segment.images} />
      const blocks = [...markdownBlocks(segment.content.join('\n'))]
      return blocks.map((text, place) => (
        <MarkdownBlock
          key={`${key}-${place}`}
          text={text}
          views={views}
          definitions={definitionsFor(text, definitions)}
          isFading={isLastPart && place >= blocks.length - FADING_BLOCKS}
          isStreaming={isLastPart && position === segments.length - 1 && place === blocks.length - 1}
          {...options}
        />
      ))
    })
  })
}
