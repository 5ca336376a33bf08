/** An excerpt without its quote marks and without who wrote it, which stands below. */
export const cleanExcerpt = (excerpt: string | undefined): string =>
  (excerpt ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => !/^(>\s*)?——/.test(line))
    .map((line) => line.replace(/^>\s?/, ''))
    .join('\n')
    .trim()
