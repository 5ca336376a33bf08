/*
 * Renders a ready digest as one large button with the intro, the pick and the first two articles.
 * The articles pass through `readArticles` first, because they may come as an array or as JSON
 * text. A click reports to `onOpen` and then leads to the digest page for the card's date.
 */
import { ArrowRight, BookOpen, Newspaper } from 'lucide-react'
import { CARD_RULE } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MESSAGE_CARD_CLASS, MESSAGE_CARD_CLICKABLE_CLASS } from '@/chat/cards/MessageCardShell'
import { appRouter } from '@/core/navigation/appRouter'
import { isAppRecommendation, stripTitleQuotes, type DailyDigest, type DigestArticle } from '@/services/DailyDigestApi'
import { cn } from '@/ui/cn'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { StatusBadge } from '@/ui/page/StatusBadge'

interface DailyDigestCardProps extends ChatCardProps<DailyDigest> {
  unread?: boolean
  onOpen?: () => void
  /** Whether the card is inside another card, and so has no frame of its own. */
  embedded?: boolean
}

/** In cards from the server's database, the articles are a JSON string. */
function readArticles(articles: unknown): DigestArticle[] {
  // An array is taken as it is; its elements are not checked.
  if (Array.isArray(articles)) return articles as DigestArticle[]
  try {
    // Any value that is neither an array nor a string is read as `[]`, so a missing field gives an
    // empty list without an exception.
    const parsed: unknown = JSON.parse(typeof articles === 'string' ? articles : '[]')
    // Valid JSON need not be a list: the text `null` or `{}` parses without an error and gives no
    // articles here.
    return Array.isArray(parsed) ? (parsed as DigestArticle[]) : []
  } catch {
    // Broken JSON costs the card only its articles. The intro and the pick are still shown.
    return []
  }
}

/** The daily digest as a card: a book or an app that the assistant has chosen, and articles. */
export function DailyDigestCard({ card, unread = false, onOpen, embedded = false }: DailyDigestCardProps) {
  const { status, date, intro, book } = card
  // A digest with any other status takes up no space in the chat.
  if (status !== 'ready') return null
  const articles = readArticles(card.articles)
  const open = () => {
    onOpen?.()
    // The page reads the same `date` parameter from its address. Without a date, the page is
    // opened without the parameter.
    appRouter.push(date ? `/daily-digest?date=${encodeURIComponent(date)}` : '/daily-digest')
  }
  return (
    <button
      type="button"
      data-testid="daily-digest-card"
      data-surface={embedded ? undefined : 'content'}
      onClick={open}
      className={cn(
        'grid grid-cols-1 gap-2.5 text-left text-sm wrap-anywhere',
        !embedded && ['bg-(--surface-content)', MESSAGE_CARD_CLASS, MESSAGE_CARD_CLICKABLE_CLASS],
      )}
    >
      <span className="flex items-center gap-1.5 font-semibold tabular-nums">
        <VelmorineAssistant size={20} aria-hidden />
        今日精选 · {date}
        {unread && <StatusBadge tone="soft">新</StatusBadge>}
        <ArrowRight size={16} className="ml-auto shrink-0 text-muted-foreground" aria-hidden />
      </span>
      {intro && <span className="line-clamp-2">{intro}</span>}
      {book?.bookTitle && <BookPick book={book} />}
      {articles.slice(0, 2).map(({ title, comment }, at) => (
        <span key={at} className={cn('flex gap-2', CARD_RULE, at > 0 && 'ml-6')}>
          {at === 0 && <Newspaper size={16} className="mt-0.5 shrink-0 text-muted-foreground" aria-hidden />}
          <span className="min-w-0 flex-1">
            <span className="block truncate">{title}</span>
            {comment && <span className="block truncate text-xs text-muted-foreground">💬 {comment}</span>}
          </span>
        </span>
      ))}
      {!book?.bookTitle && !articles.length && (
        <span className="text-xs text-muted-foreground">查看今日为你准备的书摘与资讯 →</span>
      )}
    </button>
  )
}

/**
 * Rendered only if there is a `bookTitle`; a pick without one is left out of the card.
 */
function BookPick({ book }: { book: NonNullable<DailyDigest['book']> }) {
  // The marks are added below, 「」 for an app and 《》 for a book, so the title goes through
  // `stripTitleQuotes` first.
  const title = stripTitleQuotes(book.bookTitle)
  return (
    <span className="flex gap-2">
      <BookOpen size={16} className="mt-0.5 shrink-0 text-muted-foreground" aria-hidden />
      <span className="min-w-0 flex-1">
        <b className="font-semibold">{isAppRecommendation(book) ? `「${title}」` : `《${title}》`}</b>
        {book.author && <span className="text-muted-foreground"> · {book.author}</span>}
        {book.reason && <span className="line-clamp-2 text-xs text-muted-foreground">{book.reason}</span>}
      </span>
    </span>
  )
}
