import MarkdownIt from 'markdown-it'
import { parseMarkdown } from './parseMarkdown'
import { prepareMarkdown } from './prepareMarkdown'

const { renderer, options, utils } = new MarkdownIt({ breaks: true })

// Other programs can't show the app's pictures, cards and hidden secrets. So they get these as plain text: for a
// picture, its description.
for (const type of ['image', 'secret', 'secret_span', 'double_brackets'])
  renderer.rules[type] = (tokens, at) => utils.escapeHtml(tokens[at]!.content)

renderer.rules.link_open = (tokens, at) => {
  const href = String(tokens[at]!.attrGet('href'))
  return /^https?:/i.test(href) ? `<a href="${utils.escapeHtml(href)}">` : '<a>'
}

/** Converts markdown to HTML for other programs. */
export const markdownToHtml = (markdown: string): string =>
  renderer.render(parseMarkdown(prepareMarkdown(markdown)), options, {})
