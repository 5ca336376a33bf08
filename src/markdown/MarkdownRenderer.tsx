import { MarkdownImage } from '@/markdown/media/MarkdownImage'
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
  /** With "internal", links open in the app's own browser page on phones. Otherwise they always open in a new tab. */
  linkMode?: 'external' | 'internal'
}

/** Shows a markdown text on cards and pages outside the chat. */
export function MarkdownRenderer({ content, className, linkMode = 'external' }: MarkdownRendererProps) {
  return (
    <div className={cn('markdown', className)}>
      <MarkdownContent content={content} views={linkMode === 'internal' ? INTERNAL_VIEWS : VIEWS} warmedPictures={8} />
    </div>
  )
}
