import { memo, useEffect, useState, useSyncExternalStore, type MouseEvent, type ReactNode } from 'react'
import { useWideContent } from '@/ui/useWideContent'
import {
  ensureCodeTokenizer,
  isCodeTokenizerReady,
  onCodeTokenizerReady,
  tokenizeCode,
  type CodeToken,
} from './codeTokens'
import { parseCssColorLiteral } from './colorLiteral'
import { hasSecrets } from './secrets/detectSecrets'
import { SecretAwareText } from './secrets/SecretAwareText'

/** Inline code. A CSS colour is shown as a swatch, and secrets are masked. */
export function InlineCode({ code }: { code: string }) {
  const color = parseCssColorLiteral(code)
  if (color) return <ColorSwatchButton value={color} />
  return (
    <code>
      <SecretAwareText text={code} />
    </code>
  )
}

function ColorSwatchButton({ value }: { value: string }) {
  const [isText, setIsText] = useState(false)
  const flip = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    setIsText(!isText)
  }
  return (
    <button
      type="button"
      className="md-color"
      title={value}
      aria-label={isText ? '显示颜色' : `显示颜色值 ${value}`}
      data-color={value}
      data-state={isText ? 'value' : 'swatch'}
      style={isText ? undefined : { background: value }}
      onClick={flip}
    >
      <span className={isText ? undefined : 'sr-only'}>{value}</span>
    </button>
  )
}

interface CodeBlockProps {
  code: string
  language: string
}

function CodeBox({ children }: { children: ReactNode }) {
  const scroller = useWideContent<HTMLPreElement>('代码，可以左右滚动')
  return (
    <pre {...scroller}>
      <code>{children}</code>
    </pre>
  )
}

/** A code block without syntax highlighting. */
export function PlainCodeBlock({ code }: CodeBlockProps) {
  return (
    <CodeBox>
      <SecretAwareText text={code} />
    </CodeBox>
  )
}

/** A code block with syntax highlighting, as soon as the highlighter has loaded. */
export function HighlightedCodeBlock({ code, language }: CodeBlockProps) {
  const isReady = useSyncExternalStore(onCodeTokenizerReady, isCodeTokenizerReady)
  useEffect(() => void ensureCodeTokenizer(), [])
  return isReady ? <ColouredCode code={code} language={language} /> : <PlainCodeBlock code={code} language={language} />
}

/**
 * While code is still arriving, it is highlighted again after this many new characters (more for long code), or when no
 * character has arrived for `PAUSE_MS`.
 */
const MIN_ADDED_CHARS = 300
const PAUSE_MS = 200
/**
 * Newly added code is searched for secrets together with this many characters before it, because a secret may begin
 * there.
 */
const SECRET_OVERLAP = 300

const readCode = ({ code, language }: CodeBlockProps) => ({
  code,
  language,
  tokens: tokenizeCode(code, language),
  isSecret: hasSecrets(code),
})

/**
 * Highlights growing code only from time to time: highlighting all of it at each step would become slower and slower.
 * Newly added code is plain until then.
 */
function ColouredCode({ code, language }: CodeBlockProps) {
  const [read, setRead] = useState(() => readCode({ code, language }))
  const isSameCode = language === read.language && code.startsWith(read.code)
  const added = isSameCode ? code.slice(read.code.length) : ''
  if (!isSameCode || added.length > MIN_ADDED_CHARS + read.code.length / 8) setRead(readCode({ code, language }))
  useEffect(() => {
    if (!added) return
    const timer = setTimeout(() => setRead(readCode({ code, language })), PAUSE_MS)
    return () => clearTimeout(timer)
  }, [code, language, added])

  if (read.isSecret || (added && hasSecrets(read.code.slice(-SECRET_OVERLAP) + added)))
    return <PlainCodeBlock code={code} language={language} />
  return (
    <CodeBox>
      <CodeTokens tokens={read.tokens} />
      {added}
    </CodeBox>
  )
}

/** Highlighted code, each piece in the colour of its type. */
export const CodeTokens = memo(function CodeTokens({ tokens }: { tokens: readonly CodeToken[] }) {
  return tokens.map((token, index) =>
    typeof token === 'string' ? (
      token
    ) : (
      <span key={index} data-token={token.type}>
        {token.content}
      </span>
    ),
  )
})
