import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { maskSecretsInText } from '@/markdown/secrets/detectSecrets'

/** Returns the text of a quoted message. It is empty for an image whose thumbnail is shown. */
export function textOfQuote(quote: { type?: string; content?: string; thumbnailUrl?: string }): string {
  const { type, content = '', thumbnailUrl } = quote
  const words = maskSecretsInText(markdownToPlainText(content))
  return type === 'image' && thumbnailUrl && words === '[图片]' ? '' : words
}
