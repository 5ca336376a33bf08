import { useEffect, useState } from 'react'
import { enqueueMediaPrewarm } from '@/media/images/mediaPrewarm'
import { MarkdownSection } from './MarkdownSection'
import { MarkdownImageGalleryProvider } from './media/ImageGallery'
import type { PrepareOptions } from './prepareMarkdown'
import type { MarkdownViews } from './renderMarkdown'
import { createSectionReader } from './textSections'

interface MarkdownContentProps extends PrepareOptions {
  content: string
  views: MarkdownViews
  /** How many pictures of the text are cached in advance. */
  warmedPictures: number
}

/** A whole markdown text. While it grows, only its last section is parsed and rendered again. */
export function MarkdownContent({ content, warmedPictures, isStreaming, ...options }: MarkdownContentProps) {
  const [readSections] = useState(createSectionReader)
  const { sections, pictures, definitions } = readSections(content.trim())
  const first = pictures
    .filter((url) => /^https?:\/\//i.test(url))
    .slice(0, warmedPictures)
    .join('\n')
  useEffect(() => {
    if (first) enqueueMediaPrewarm(first.split('\n').map((url) => ({ url })))
  }, [first])
  return (
    <MarkdownImageGalleryProvider urls={pictures}>
      {sections.map(({ text }, index) => (
        <MarkdownSection
          key={index}
          text={text}
          definitions={definitions}
          isStreaming={isStreaming && index === sections.length - 1}
          {...options}
        />
      ))}
    </MarkdownImageGalleryProvider>
  )
}
