import highlighter from 'highlight.js/lib/common'
import dart from 'highlight.js/lib/languages/dart'
import dockerfile from 'highlight.js/lib/languages/dockerfile'
import dos from 'highlight.js/lib/languages/dos'
import groovy from 'highlight.js/lib/languages/groovy'
import nginx from 'highlight.js/lib/languages/nginx'
import powershell from 'highlight.js/lib/languages/powershell'
import properties from 'highlight.js/lib/languages/properties'
import protobuf from 'highlight.js/lib/languages/protobuf'
import scala from 'highlight.js/lib/languages/scala'
import type { CodeToken } from './codeTokens'

const MORE = { dart, dockerfile, dos, groovy, nginx, powershell, properties, protobuf, scala }
for (const [name, language] of Object.entries(MORE)) highlighter.registerLanguage(name, language)

const HIGHLIGHT_TOKEN_TYPES: Record<string, string> = {
  comment: 'comment quote doctag',
  keyword: 'keyword formula template-tag meta',
  string: 'string',
  regex: 'regexp',
  char: 'char',
  inserted: 'addition',
  number: 'number literal',
  boolean: 'boolean',
  constant: 'constant',
  property: 'attr',
  'attr-name': 'attribute',
  variable: 'variable template-variable params subst selector-attr selector-pseudo',
  'function-name': 'title section',
  builtin: 'built_in',
  'class-name': 'type class selector-class',
  tag: 'tag name',
  selector: 'selector-tag',
  symbol: 'selector-id symbol bullet',
  url: 'link url',
  'attr-value': 'attr-value',
  entity: 'entity',
  operator: 'operator',
  punctuation: 'punctuation',
  important: 'important',
  deleted: 'deletion',
  italic: 'emphasis',
  bold: 'strong',
}

const typeOfCategory = new Map<string, string>(
  Object.entries(HIGHLIGHT_TOKEN_TYPES).flatMap(([type, categories]) =>
    categories.split(' ').map((category) => [`hljs-${category}`, type] as const),
  ),
)

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', '#x27': "'", '#39': "'" }
const decode = (text: string): string =>
  text.replace(/&(amp|lt|gt|quot|#x27|#39);/g, (_, name: string) => ENTITIES[name]!)

/** Turns the highlighter's HTML into typed pieces of text, so that none of it is inserted into the page as HTML. */
export function tokenizeCodeBlock(code: string, language: string): CodeToken[] | undefined {
  if (!code || !highlighter.getLanguage(language)) return undefined
  const html = highlighter.highlight(code, { language, ignoreIllegals: true }).value
  const open: (string | undefined)[] = []
  const tokens: CodeToken[] = []
  for (const [piece, classes] of html.matchAll(/<span class="([^"]*)">|<\/span>|[^<]+/g)) {
    if (classes !== undefined)
      open.push(
        classes
          .split(/\s+/)
          .map((name) => typeOfCategory.get(name))
          .find(Boolean),
      )
    else if (piece === '</span>') open.pop()
    else {
      const type = [...open].reverse().find(Boolean)
      tokens.push(type ? { type, content: decode(piece) } : decode(piece))
    }
  }
  return tokens
}
