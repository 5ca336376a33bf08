/*
 * Turns the traffic counters of one round into what a progress bar needs: a text, a warning, a
 * tone and a percentage. Missing numbers count as 0, and a hard limit takes precedence over the
 * soft one as the reference for the ratio.
 */
import { getEgressWarning } from '@/services/jobEgress'
import type { JobEgress } from '@/services/RemoteJobsApi'
import { formatEgressBytes } from './roundTexts'

const MB = 1024 * 1024

/** 200 MB, 2 GB */
function limitText(bytes: number): string {
  const megabytes = bytes / MB
  const gigabytes = megabytes / 1024
  // Only whole gigabytes are written as GB: 2048 MB gives "2 GB", but 1536 MB is 1.5 GB and stays
  // "1536 MB".
  return gigabytes >= 1 && Number.isInteger(gigabytes) ? `${gigabytes} GB` : `${Math.round(megabytes)} MB`
}

/** Text and values for the bar that shows a round's outgoing traffic; `undefined` if nothing was sent. */
export function egressFigures(egress: JobEgress | null | undefined) {
  const { domains = [], requests = 0, domainTotal = 0, blocked: isBlocked = false } = egress ?? {}
  if (!egress || (!requests && !domains.length)) return undefined
  const [out, hard, soft] = [egress.bytesOut, egress.hardLimitBytes, egress.softLimitBytes].map((bytes) =>
    Math.max(0, bytes ?? 0),
  ) as [number, number, number]
  const limit = hard || soft
  const ratio = limit ? out / limit : 0
  const isNear = getEgressWarning(egress)?.kind === 'soft'
  // Without a hard limit, half of the soft limit is enough for 'care': 60 MB of 100 MB gives 0.6.
  const tone: 'plain' | 'care' | 'bad' =
    isBlocked || ratio >= 1 ? 'bad' : isNear || (!hard && ratio >= 0.5) ? 'care' : 'plain'
  return {
    text: `访问 ${domains.length} 个域名 · 出网 ${formatEgressBytes(out)}${hard ? ` / ${limitText(hard)}` : ''}`,
    warning: isBlocked ? '已超限断开公网' : isNear ? '接近断网上限' : undefined,
    isBlocked,
    tone,
    /** Percentage of the limit; `undefined` without a limit. */
    percent: limit ? Math.min(100, Math.round(ratio * 1000) / 10) : undefined,
    domains,
    total: Math.max(domains.length, domainTotal),
  }
}
