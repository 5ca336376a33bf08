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

/** The placeholder for a secret in the text. No rewriting step changes it. */
const secretMark = (index: number): string => SECRET_MARK + String.fromCharCode(0xe100 + index) + SECRET_MARK_END

/** The index of the secret whose placeholder begins at `at`, or -1. */
export const secretIndexAt = (text: string, at: number): number =>
  text.startsWith(SECRET_MARK, at) && text[at + 3] === SECRET_MARK_END ? text.charCodeAt(at + 2) - 0xe100 : -1

export const SECRET_MARK_LENGTH = 4

const CODE_AND_BEFORE = /([^\n`]{0,40})`([^\n`]+)`(?!`)/g

/**
 * Whether inline code is only recognisable as a secret by the label before it, such as `密码：`. The component for inline
 * code doesn't know the label, so it can't find these secrets itself.
 */
const isLabelledSecret = (before: string, code: string): boolean =>
  !detectSecrets(code).length && detectSecrets(before + code).some(({ end }) => end > before.length)

/** Replaces all secrets by placeholders, so that no later step can change or split them. */
function takeSecretsOut(text: string): PreparedMarkdown {
  const secrets: string[] = []
  const { fencedCode, indentedCode, inlineCode, link, address, tag } = REGIONS
  const code = [fencedCode, indentedCode, inlineCode]
  // The server writes `%%` around some secrets. They are stored together with their `%%`, so that the parser can tell
  // them from the secrets that are found below.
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

/** Escapes marks at the start of a line that aren't meant as markdown: `~~~好的` is no code, `>_<` no quote. */
function keepAsWritten(text: string): string {
  const marks = /^[ \t]*(?:~{3,}|>(?=[^\s<>]{1,3}<))/gm
  if (text.search(marks) < 0) return text
  return rewriteOutside(text, [REGIONS.fencedCode, REGIONS.indentedCode], (open) =>
    open.replace(marks, (found) => found.replace(/\S/g, '\\$&')),
  )
}

/**
 * Prepares the server's text for the parser. Secrets are taken out before links are made. Otherwise a password of
 * digits could become a phone link.
 */
export function prepareMarkdown(text: string, options: PrepareOptions = {}): PreparedMarkdown {
  const { markdown, secrets } = takeSecretsOut(keepAsWritten(replaceWechatEmojiCodes(text)))
  const linked = linkifyPhoneNumbers(options.linkAddresses ? autolinkHttpsUrls(markdown) : markdown)
  if (!options.deepLinks) return { markdown: linked, secrets }
  return { markdown: wrapAppPathMentions(unwrapCodeAppLinks(linked), options.isStreaming), secrets }
}

/** Removes tool calls that the model has written into its text by mistake. In code they stay. */
export function removeToolCalls(text: string): string {
  if (!text.includes('<tool')) return text
  return rewriteOutside(text, [REGIONS.fencedCode, REGIONS.inlineCode], (open) =>
    open.replace(/<tool_calls>[\s\S]*?<\/tool_calls>/g, '').replace(/<\/?tool(?:_\w+)?(?:\s[^>]*)?>/g, ''),
  )
}
