import { autolinkHttpsUrls } from '@/markdown/links/linkAddresses'
import { unwrapCodeAppLinks, wrapAppPathMentions } from './appLinks'
import { linkifyPhoneNumbers } from './links/phoneLinks'
import { REGIONS, rewriteOutside } from './links/protectRegions'
import { detectSecrets } from './secrets/detectSecrets'
import { replaceWechatEmojiCodes } from './wechatEmoji'

/** A block of markdown ready to be parsed, with the secrets taken out of it. */
export interface PreparedMarkdown {
  markdown: string
  secrets: string[]
}

export interface PrepareOptions {
  /** Bare web addresses become links. */
  linkAddresses?: boolean
  /** Mentions of the app's pages become buttons. */
  deepLinks?: boolean
  isStreaming?: boolean
}

const SECRET_MARK = '%\uE000'
const SECRET_MARK_END = '\uE001'

/** What stands for the secret of this index; no rewriting step touches it. */
const secretMark = (index: number): string => SECRET_MARK + String.fromCharCode(0xe100 + index) + SECRET_MARK_END

/** The index of the secret whose mark begins here, or -1. */
export const secretIndexAt = (text: string, at: number): number =>
  text.startsWith(SECRET_MARK, at) && text[at + 3] === SECRET_MARK_END ? text.charCodeAt(at + 2) - 0xe100 : -1

export const SECRET_MARK_LENGTH = 4

const CODE_AND_BEFORE = /([^\n`]{0,40})`([^\n`]+)`(?!`)/g

/** `密码：` and then code: the code's own view doesn't know what it shows. What it can tell by itself it hides itself. */
const isLabelledSecret = (before: string, code: string): boolean =>
  !detectSecrets(code).length && detectSecrets(before + code).some(({ end }) => end > before.length)

/** A secret is found once and kept aside: written back into the text, a later step would tear it apart. */
function takeSecretsOut(text: string): PreparedMarkdown {
  const secrets: string[] = []
  const { fencedCode, indentedCode, inlineCode, link, address, tag } = REGIONS
  const code = [fencedCode, indentedCode, inlineCode]
  // The server marks some itself. They keep their marks, by which the parser tells them.
  const rest = text.includes('%%')
    ? rewriteOutside(text, code, (open) => open.replace(/%%[^%\n\0]+%%/g, (span) => secretMark(secrets.push(span) - 1)))
    : text
  const unlabelled = rest.includes('`')
    ? rewriteOutside(rest, [fencedCode, indentedCode], (open) =>
        open.replace(CODE_AND_BEFORE, (found, before: string, value: string) =>
          isLabelledSecret(before, value) ? before + secretMark(secrets.push(value) - 1) : found,
        ),
      )
    : rest
  const markdown = rewriteOutside(unlabelled, [...code, link, address, tag], (open) => {
    let at = 0
    const pieces = detectSecrets(open).map(({ start, end, secret }) => {
      const before = open.slice(at, start)
      at = end
      return before + secretMark(secrets.push(secret) - 1)
    })
    return pieces.join('') + open.slice(at)
  })
  return { markdown, secrets }
}

/** At the start of a line `~~~好的` is no code and `>_<` no quote. */
function keepAsWritten(text: string): string {
  const marks = /^[ \t]*(?:~{3,}|>(?=[^\s<>]{1,3}<))/gm
  if (text.search(marks) < 0) return text
  return rewriteOutside(text, [REGIONS.fencedCode, REGIONS.indentedCode], (open) =>
    open.replace(marks, (found) => found.replace(/\S/g, '\\$&')),
  )
}

/** Everything that happens to a text between the server and the parser, in its one order. */
export function prepareMarkdown(text: string, options: PrepareOptions = {}): PreparedMarkdown {
  const { markdown, secrets } = takeSecretsOut(keepAsWritten(replaceWechatEmojiCodes(text)))
  const linked = linkifyPhoneNumbers(options.linkAddresses ? autolinkHttpsUrls(markdown) : markdown)
  if (!options.deepLinks) return { markdown: linked, secrets }
  return { markdown: wrapAppPathMentions(unwrapCodeAppLinks(linked), options.isStreaming), secrets }
}

/** The model's tool calls sometimes leak into its text; in code the same words mean themselves. */
export function removeToolCalls(text: string): string {
  if (!text.includes('<tool')) return text
  return rewriteOutside(text, [REGIONS.fencedCode, REGIONS.inlineCode], (open) =>
    open.replace(/<tool_calls>[\s\S]*?<\/tool_calls>/g, '').replace(/<\/?tool(?:_\w+)?(?:\s[^>]*)?>/g, ''),
  )
}
