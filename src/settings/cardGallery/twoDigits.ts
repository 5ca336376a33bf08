export const twoDigits = (count: number): string => String(count).padStart(2, '0')
