import { useEffect, useState, useSyncExternalStore, type MouseEvent } from 'react'
import { hasSecrets } from '../secrets/detectSecrets'
import { SecretAwareText } from '../secrets/SecretAwareText'
import { ensureCodeTokenizer, isCodeTokenizerReady, onCodeTokenizerReady, tokenizeCode } from './codeTokens'
import { parseCssColorLiteral } from './colorLiteral'

/** Inline code: a colour shows itself, a secret hides. */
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

/** A block of code as it is written. */
export function PlainCodeBlock({ code }: { code: string; language: string }) {
  return (
    <pre>
      <code>
        <SecretAwareText text={code} />
      </code>
    </pre>
  )
}

/** A block of code in colours, once the library for them is there. */
export function HighlightedCodeBlock({ code, language }: { code: string; language: string }) {
  const isReady = useSyncExternalStore(onCodeTokenizerReady, isCodeTokenizerReady)
  useEffect(() => void ensureCodeTokenizer(), [])
  if (!isReady || hasSecrets(code)) return <PlainCodeBlock code={code} language={language} />
  return (
    <pre>
      <code>
        {tokenizeCode(code, language).map((token, index) =>
          typeof token === 'string' ? (
            token
          ) : (
            <span key={index} data-token={token.type}>
              {token.content}
            </span>
          ),
        )}
      </code>
    </pre>
  )
}
