import { markdownToHtml } from '@/markdown/markdownToHtml'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'

/** Under this type, the clipboard has the markdown itself. Only this app reads it. */
export const MARKDOWN_TYPE = 'application/x-diary-markdown'

/** Copies markdown. Other programs get formatted text, or plain text without marks. */
export function copyMarkdown(data: DataTransfer, markdown: string): void {
  // Keeps the spaces and line breaks at both ends, which `markdownToPlainText` would remove.
  const plain = markdown.replace(/\S(?:.*\S)?/s, (words) => markdownToPlainText(words, { keepsNumbers: true }))
  data.setData('text/plain', plain)
  data.setData('text/html', markdownToHtml(markdown))
  data.setData(MARKDOWN_TYPE, markdown)
}
