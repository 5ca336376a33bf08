/** The time in ms, for sorting. A missing or invalid time is 0. */
export const timeOf = (text: string | null | undefined): number => Date.parse(text ?? '') || 0
