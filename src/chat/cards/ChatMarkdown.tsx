import { useState } from 'react'
import { LinkAnchor } from '@/markdown/links/LinkAnchor'
import { LinkDisplayContext } from '@/markdown/links/LinkDisplayContext'
import { HighlightedCodeBlock, InlineCode } from '@/markdown/MarkdownCode'
import { MarkdownContent } from '@/markdown/MarkdownContent'
import { AppAwareLink, AppLinkInlineCode } from '@/markdown/MarkdownLinks'
import { MarkdownImage } from '@/markdown/media/MarkdownImage'
import type { MarkdownViews } from '@/markdown/renderMarkdown'
import { SecretChip, SecretSpan } from '@/markdown/secrets/SecretChip'
import { cn } from '@/ui/cn'
import { chatCardStoreKey, useChatCardStore } from '../engine/cards/store'
import { ChatCard } from './ChatCard'

const CARD_REFERENCE = /^card:([a-z_]+):([\w-]+)$/

/** In the assistant's replies, double brackets refer to a card. In the messages of people, they are plain text. */
const WrittenBrackets = ({ reference }: { reference: string }) => `[[${reference}]]`

/** The card that a reply refers to. It appears as soon as its data has arrived. */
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
const WITHOUT_CARDS: MarkdownViews = { ...VIEWS, reference: WrittenBrackets }

interface ChatMarkdownProps {
  content: string
  className?: string
  variant?: 'chat' | 'briefing'
  /** Turns mentions of the app's pages into links. */
  deepLinks?: boolean
  /**
   * Replaces references such as `[[card:todo:1]]` with cards. False for messages between people: a reference would show
   * a card of the reader's own data.
   */
  showsCards?: boolean
  /** The text is still streaming. */
  isStreaming?: boolean
}

/** The formatted text of a message, also while it is streaming. */
export function ChatMarkdown({
  content,
  className,
  variant = 'chat',
  deepLinks = false,
  showsCards = true,
  isStreaming,
}: ChatMarkdownProps) {
  const [showUrl, setShowUrl] = useState(false)
  if (!content.trim()) return null
  return (
    <LinkDisplayContext value={{ showUrl, toggleShowUrl: () => setShowUrl((shown) => !shown) }}>
      <div className={cn('markdown', variant === 'chat' ? 'chat-md' : 'briefing-skin', className)}>
        <MarkdownContent
          content={content}
          views={!showsCards ? WITHOUT_CARDS : deepLinks ? DEEP_LINK_VIEWS : VIEWS}
          warmedPictures={10}
          linkAddresses
          deepLinks={deepLinks}
          isStreaming={isStreaming}
        />
      </div>
    </LinkDisplayContext>
  )
}
