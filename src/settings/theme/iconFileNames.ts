const baseName = (path: string): string =>
  path
    .replace(/^.*[/\\]/, '')
    .replace(/\.[^./\\]+$/, '')
    .trim()
    .toLowerCase()

const withoutSeparators = (name: string): string => name.replace(/[\s_-]+/g, '')

export function matchIconFileName<Key extends string>(filename: string, keys: readonly Key[]): Key | undefined {
  const name = baseName(filename)
  const short = name.replace(/[\s_-]+(icon|图标)$/, '')
  const candidates = [name, short].filter(Boolean)
  const find = (isSame: (candidate: string, key: Key) => boolean) =>
    candidates.flatMap((candidate) => keys.filter((key) => isSame(candidate, key)))[0]
  return (
    find((candidate, key) => key === candidate) ??
    find((candidate, key) => withoutSeparators(key) === withoutSeparators(candidate))
  )
}
