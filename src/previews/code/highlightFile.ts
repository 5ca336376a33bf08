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
import type { CodeToken } from '@/markdown/codeTokens'
import { tokenizeCodeBlock } from '@/markdown/tokenizeCodeBlock'

// Files come in more languages than conversations.
const MORE = { dart, dockerfile, dos, groovy, nginx, powershell, properties, protobuf, scala }
for (const [name, language] of Object.entries(MORE)) highlighter.registerLanguage(name, language)

export const highlightFile = (code: string, language: string): CodeToken[] | undefined =>
  language === 'plaintext' || !code ? [code] : tokenizeCodeBlock(code, language)
