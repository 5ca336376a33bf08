/** There is room for it in a local model of 24,000 tokens, besides what stays the same and what the model answers. */
export const MOST_LETTERS = 12_000

/** A text with no more letters than a model has room for. It hears that the rest is missing, and doesn't make it up. */
export const cutAt = (most: number, text: string): string =>
  text.length > most ? `${text.slice(0, most)}\n（后面的太长，没有带上）` : text
