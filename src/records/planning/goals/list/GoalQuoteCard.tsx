import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { GOAL_QUOTES } from './goalQuotes'

/** An encouraging quote below the goals. */
export function GoalQuoteCard() {
  const [quote, setQuote] = useState(GOAL_QUOTES[0]!)
  const refreshQuote = () => setQuote(GOAL_QUOTES[Math.floor(Math.random() * GOAL_QUOTES.length)]!)
  return (
    <figure className="grid justify-items-center gap-1 px-4 pt-6 pb-2 text-center">
      <blockquote className="font-serif text-base leading-reading text-balance wrap-anywhere break-keep select-text">
        “{quote.text}”
      </blockquote>
      <figcaption className="text-xs text-muted-foreground select-text">—— {quote.author}</figcaption>
      <HeaderIconButton ariaLabel="换一条" title="换一条" onClick={refreshQuote} className="text-muted-foreground">
        <RefreshCw className="size-4!" />
      </HeaderIconButton>
    </figure>
  )
}
