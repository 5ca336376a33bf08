/** The nearest value that is not below the least, nor above the most. */
export const clamp = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value))
