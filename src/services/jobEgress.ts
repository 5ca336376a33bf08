import type { JobEgress } from './RemoteJobsApi'

export interface EgressWarning {
  kind: 'blocked' | 'soft'
  label: string
  about: string
}

const BLOCKED: EgressWarning = {
  kind: 'blocked',
  label: '已断网',
  about: '出网流量已超过单任务硬上限，公网已断开',
}
const SOFT: EgressWarning = { kind: 'soft', label: '出网超量', about: '出网流量已超过软上限，接近断网上限' }

/** A warning for a task that sends much data to the internet. The soft limit is used only if there is no hard one. */
export function getEgressWarning(egress: JobEgress | null | undefined): EgressWarning | undefined {
  if (!egress) return undefined
  const { blocked, bytesOut = 0, softLimitBytes = 0, hardLimitBytes = 0 } = egress
  if (blocked) return BLOCKED
  const limit = hardLimitBytes > 0 ? hardLimitBytes * 0.8 : softLimitBytes
  return limit > 0 && bytesOut >= limit ? SOFT : undefined
}
