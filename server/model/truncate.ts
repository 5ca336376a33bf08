/**
 * The limit for a long part of a prompt, such as the messages of a chat with their files. Such a part fits into a local
 * model with 24,000 tokens, together with the fixed instructions and the answer.
 */
export const MAX_CHARACTERS = 12_000

/** Cuts a text after `most` characters. A note at its end keeps the model from inventing the rest. */
export const truncate = (most: number, text: string): string =>
  text.length > most ? `${text.slice(0, most)}\n（后面的太长，没有带上）` : text
