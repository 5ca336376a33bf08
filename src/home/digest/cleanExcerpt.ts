/** Removes the Markdown quote marks from an excerpt, and the line with its author, who is shown below it. */
export const cleanExcerpt = (excerpt: string | undefined): string =>
  (excerpt ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => !/^(>\s*)?——/.test(line))
    .map((line) => line.replace(/^>\s?/, ''))
    .join('\n')
    .trim()
