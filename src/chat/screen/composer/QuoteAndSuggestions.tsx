import { QuoteBanner, type QuotedMessage } from './QuoteBanner'
import { ReplySuggestions } from './ReplySuggestions'

interface QuoteAndSuggestionsProps {
  quotedMessage?: QuotedMessage | null
  onCancelQuote?: () => void
  suggestions?: readonly string[]
  onChooseSuggestion: (text: string) => void
}

/** The quoted message, or the suggested answers, above the text field. Often there is neither. */
export const QuoteAndSuggestions = (props: QuoteAndSuggestionsProps) => (
  <>
    {props.quotedMessage && <QuoteBanner message={props.quotedMessage} onCancel={props.onCancelQuote} />}
    {props.suggestions && <ReplySuggestions items={props.suggestions} onChoose={props.onChooseSuggestion} />}
  </>
)
