/** The words that a failure brought along, else the given ones. */
export const messageOf = (failure: unknown, otherwise: string): string =>
  (failure instanceof Error && failure.message) || otherwise
