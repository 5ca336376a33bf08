/** For sorting: what has no readable time comes last. */
export const timeOf = (text: string | null | undefined): number => Date.parse(text ?? '') || 0
