/** Colours of code come from a library that is loaded with the first code block. */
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
    // Code stays plain for this run.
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
    // A language that breaks its own grammar is shown plainly.
  }
  return [code]
}
