import type { CodeToken } from '@/markdown/codeTokens'
import { detectCodeLanguage, type CodeLanguage } from '@/media/files/codeLanguages'
import { readText } from '../documents/decodeText'

export const CODE_PREVIEW_MAX_LINES = 3000
const CODE_HIGHLIGHT_MAX_CHARS = 120_000

/** A file with a longer line is shown as wrapped text. Without wrapping, the line would block the page for minutes. */
const MAX_LINE_CHARS = 5_000
const MAX_CHARS = 1_000_000

export interface CodeText {
  /** The text of a very long file, or of one with very long lines. It is wrapped, and has no line numbers or `tokens`. */
  plain?: string
  tokens: readonly CodeToken[]
  lineCount: number
  totalLines: number
  language?: CodeLanguage
  /** Tells the user why there is no syntax highlighting. */
  notice?: string
}

export async function readCode(blob: Blob, filename: string): Promise<CodeText> {
  const lines = (await readText(blob))
    .replace(/^\uFEFF/, '')
    .replace(/\r\n?/g, '\n')
    .split('\n')
  if (lines.length > 1 && !lines[lines.length - 1]) lines.pop()
  const text = lines.slice(0, CODE_PREVIEW_MAX_LINES).join('\n')
  const language = detectCodeLanguage(filename)
  const counts = { lineCount: Math.min(lines.length, CODE_PREVIEW_MAX_LINES), totalLines: lines.length, language }
  if (text.length > MAX_CHARS || text.split('\n').some((line) => line.length > MAX_LINE_CHARS))
    return { ...counts, tokens: [], plain: text, notice: '文件较大，已关闭语法高亮' }
  if (!language) return { ...counts, tokens: [text] }
  if (text.length > CODE_HIGHLIGHT_MAX_CHARS) return { ...counts, tokens: [text], notice: '文件较大，已关闭语法高亮' }
  const { tokenizeCodeBlock } = await import('@/markdown/tokenizeCodeBlock')
  const tokens = language.id === 'plaintext' || !text ? [text] : tokenizeCodeBlock(text, language.id)
  return tokens ? { ...counts, tokens } : { ...counts, tokens: [text], notice: '该语言暂不支持语法高亮' }
}
