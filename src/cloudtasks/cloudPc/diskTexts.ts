import type { DiskOptions } from '@/services/ProjectsApi'

const RETENTION_DAYS = 15
const ARCHIVE_DAYS = 7
const [MIN_GB, MAX_GB] = [20, 500]

export const retentionDaysOf = ({ retentionDays = RETENTION_DAYS }: DiskOptions = {}) => retentionDays
export const archiveDaysOf = ({ archiveRetentionDays = ARCHIVE_DAYS }: DiskOptions = {}) => archiveRetentionDays

/** Smallest and largest size that may be chosen now. */
export const diskRangeOf = (options: DiskOptions, least = 0): [least: number, most: number] => [
  Math.max(options.minSizeGb ?? MIN_GB, least),
  options.maxSizeGb ?? MAX_GB,
]

/** Deposit in credits, rounded up. `creditsPerGbHour` is the price of one GB for one hour. */
export function estimateDepositCredits(sizeGb: number, creditsPerGbHour = 0, days = RETENTION_DAYS): number {
  const credits = sizeGb * creditsPerGbHour * 24 * days
  // A price such as 0.01 isn't exact in floating point. Without `toFixed`, 72 credits would be rounded up to 73.
  return credits > 0 && Number.isFinite(credits) ? Math.ceil(Number(credits.toFixed(6))) : 0
}

/** The server's price for a size that it offers, otherwise an estimate. */
export function depositForSize(options: DiskOptions, sizeGb: number): number {
  const tier = options.tiers?.find((each) => each.sizeGb === sizeGb)
  if (tier) return Math.max(tier.depositCredits, 0)
  return estimateDepositCredits(sizeGb, options.creditsPerGbHour, retentionDaysOf(options))
}

/** The first offered size above `above`. */
export function firstTierAbove(options: DiskOptions, above: number): number | undefined {
  const [least, most] = diskRangeOf(options, above + 1)
  return options.tiers?.find(({ sizeGb }) => sizeGb >= least && sizeGb <= most)?.sizeGb
}

export function defaultDiskSize(options: DiskOptions): number | undefined {
  const [least, most] = diskRangeOf(options)
  const { defaultSizeGb = 0 } = options
  return defaultSizeGb >= least && defaultSizeGb <= most ? defaultSizeGb : firstTierAbove(options, 0)
}

export const formatAvailableCredits = (balance = 0): string => `当前可用 ${Math.max(balance, 0)} 积分`
