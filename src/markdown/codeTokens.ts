/** A piece of code with its type, which decides its colour. The highlighter is loaded with the first code block. */
export type CodeToken = string | { type: string; content: string }

type Tokenizer = (code: string, language: string) => CodeToken[] | undefined

let tokenizer: Tokenizer | undefined
let loading: Promise<void> | undefined
const listeners = new Set<() => void>()

export function ensureCodeTokenizer(): Promise<void> {
  loading ??= import('./tokenizeCodeBlock').then(
    ({ tokenizeCodeBlock }) => {
      tokenizer = tokenizeCodeBlock
      listeners.forEach((listener) => listener())
    },
    // If the highlighter can't be loaded, code has no colours until the app is started again.
    () => undefined,
  )
  return loading
}

export const isCodeTokenizerReady = (): boolean => tokenizer !== undefined

export function onCodeTokenizerReady(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function tokenizeCode(code: string, language: string): CodeToken[] {
  try {
    const tokens = tokenizer?.(code, language)
    if (tokens?.length) return tokens
  } catch {
    // If the highlighter fails for a language, the code is shown without colours.
  }
  return [code]
}
