import { useState } from 'react'
import { LinkAnchor } from '@/media/browser/LinkAnchor'
import { LinkDisplayContext } from '@/media/browser/LinkDisplayContext'
import { MarkdownImageGalleryProvider } from '@/media/markdown/ImageGallery'
import { MarkdownImage } from '@/media/markdown/MarkdownImage'
import { cn } from '@/ui/cn'
import { ChatCard } from '../ChatCard'
import { SecretChip, SecretSpan } from '../secrets/SecretChip'
import { chatCardStoreKey, useChatCardStore } from '../store'
import { HighlightedCodeBlock, InlineCode } from './MarkdownCode'
import { MarkdownContent } from './MarkdownContent'
import { AppAwareLink, AppLinkInlineCode } from './MarkdownLinks'
import { useMarkdownPictures } from './MarkdownRenderer'
import type { MarkdownViews } from './renderMarkdown'

const CARD_REFERENCE = /^card:([a-z_]+):([\w-]+)$/

/** The card that a reply refers to; it fills its place whenever it arrives. */
function CardReference({ reference }: { reference: string }) {
  const [, type = '', key = ''] = CARD_REFERENCE.exec(reference) ?? []
  const card = useChatCardStore(({ cards }) => cards[chatCardStoreKey(type, key)])
  if (!card) return null
  return (
    <span className="my-2 block">
      <ChatCard card={card} inChat />
    </span>
  )
}

const VIEWS: MarkdownViews = {
  inlineCode: InlineCode,
  codeBlock: HighlightedCodeBlock,
  image: MarkdownImage,
  link: LinkAnchor,
  secret: SecretChip,
  secretSpan: SecretSpan,
  reference: CardReference,
}
const DEEP_LINK_VIEWS: MarkdownViews = { ...VIEWS, inlineCode: AppLinkInlineCode, link: AppAwareLink }

interface ChatMarkdownProps {
  content: string
  className?: string
  variant?: 'chat' | 'briefing'
  /** Mentions of the app's pages lead there. */
  deepLinks?: boolean
  /** The text is still growing. */
  isStreaming?: boolean
}

/** The text of a message, also while it is being written. */
export function ChatMarkdown({
  content,
  className,
  variant = 'chat',
  deepLinks = false,
  isStreaming,
}: ChatMarkdownProps) {
  const [showUrl, setShowUrl] = useState(false)
  const pictures = useMarkdownPictures(content, 10)
  if (!content.trim()) return null
  return (
    <LinkDisplayContext value={{ showUrl, toggleShowUrl: () => setShowUrl((shown) => !shown) }}>
      <MarkdownImageGalleryProvider urls={pictures}>
        <div className={cn('markdown', variant === 'chat' ? 'chat-md' : 'briefing-skin', className)}>
          <MarkdownContent
            content={content}
            views={deepLinks ? DEEP_LINK_VIEWS : VIEWS}
            linkAddresses
            deepLinks={deepLinks}
            isStreaming={isStreaming}
          />
        </div>
      </MarkdownImageGalleryProvider>
    </LinkDisplayContext>
  )
}
