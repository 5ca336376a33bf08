const UNITS: readonly (readonly [size: number, unit: string, decimals: number])[] = [
  [1024 ** 3, 'GB', 2],
  [1024 ** 2, 'MB', 1],
  [1024, 'KB', 1],
]

/** 0 B, 1023 B, 1.0 KB, 7.0 MB, 1.00 GB */
export function formatFileSize(bytes: number | null | undefined): string {
  const size = Number.isFinite(bytes) && bytes! > 0 ? bytes! : 0
  const [unit, name, decimals] = UNITS.find(([least]) => size >= least) ?? [1, 'B', 0]
  return `${(size / unit).toFixed(decimals)} ${name}`
}
