import { useEffect } from 'react'
import { MarkdownImageGalleryProvider } from '@/markdown/media/ImageGallery'
import { MarkdownImage } from '@/markdown/media/MarkdownImage'
import { extractMarkdownImageUrls, resolveImageSrc } from '@/markdown/media/mediaAddresses'
import { enqueueMediaPrewarm } from '@/media/images/mediaPrewarm'
import { cn } from '@/ui/cn'
import { InlineCode, PlainCodeBlock } from './MarkdownCode'
import { MarkdownContent } from './MarkdownContent'
import { MarkdownInternalLink, MarkdownLink } from './MarkdownLinks'
import type { MarkdownViews } from './renderMarkdown'
import { SecretChip, SecretSpan } from './secrets/SecretChip'

const VIEWS: MarkdownViews = {
  inlineCode: InlineCode,
  codeBlock: PlainCodeBlock,
  image: MarkdownImage,
  link: MarkdownLink,
  secret: SecretChip,
  secretSpan: SecretSpan,
  reference: ({ reference }) => `[[${reference}]]`,
}
const INTERNAL_VIEWS: MarkdownViews = { ...VIEWS, link: MarkdownInternalLink }

interface MarkdownRendererProps {
  content: string
  className?: string
  /** Whether links open inside the app or in a page of their own. */
  linkMode?: 'external' | 'internal'
}

/** A markdown text to read, on cards and pages outside the chat. */
export function MarkdownRenderer({ content, className, linkMode = 'external' }: MarkdownRendererProps) {
  const pictures = useMarkdownPictures(content, 8)
  return (
    <MarkdownImageGalleryProvider urls={pictures}>
      <div className={cn('markdown', className)}>
        <MarkdownContent content={content} views={linkMode === 'internal' ? INTERNAL_VIEWS : VIEWS} />
      </div>
    </MarkdownImageGalleryProvider>
  )
}

/** The pictures of a text; the first of them are fetched ahead. */
export function useMarkdownPictures(content: string, warmed: number): string[] {
  const pictures = extractMarkdownImageUrls(content).map(resolveImageSrc)
  const first = pictures
    .filter((url) => /^https?:\/\//i.test(url))
    .slice(0, warmed)
    .join('\n')
  useEffect(() => {
    if (first) enqueueMediaPrewarm(first.split('\n').map((url) => ({ url })))
  }, [first])
  return pictures
}
