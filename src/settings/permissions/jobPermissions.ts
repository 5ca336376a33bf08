/** The permissions of a cloud task: internet access, and access to the user's data. */
export interface JobPermissions {
  egressMode: 'open' | 'none'
  egressLimitBytes: number
  /** Whether the task may read each kind of data, by key of `PRIVACY_SCOPES`. */
  privacy: Record<string, boolean>
}

export const PRIVACY_SCOPES = [
  { key: 'notes', label: '随记', hint: '读取全部历史随记正文' },
  { key: 'diaries', label: '日记', hint: '读取全部历史日记与心情' },
  { key: 'goals', label: '目标', hint: '读取全部目标与关键结果' },
  { key: 'todos', label: '待办', hint: '读取全部历史待办与完成状态' },
  { key: 'finance', label: '记账', hint: '读取全部历史收支记录与分类聚合' },
  { key: 'health', label: '健康', hint: '读取全部历史睡眠、运动与健康汇总' },
  { key: 'files', label: '网盘文件清单', hint: '读取全部文件名、大小与日期，不含隐私空间，不读文件内容' },
  { key: 'graph', label: '星图', hint: '读取全部知识节点与人物关系' },
  { key: 'workspace', label: 'zu工作台', hint: '读取工作台页面配置与全部自定义记录' },
] as const

const MB = 1_048_576
export const MIN_EGRESS_MB = 50
export const MAX_EGRESS_MB = 2048
const DEFAULT_EGRESS_MB = 200

const clampMb = (mb: number): number => Math.min(MAX_EGRESS_MB, Math.max(MIN_EGRESS_MB, mb))
export const egressBytes = (mb: number): number => clampMb(mb) * MB

export function normalizeEgressLimitBytes(value: unknown): number {
  const bytes = Number(value)
  if (!Number.isFinite(bytes) || bytes <= 0) return DEFAULT_EGRESS_MB * MB
  return Math.min(MAX_EGRESS_MB * MB, Math.max(MIN_EGRESS_MB * MB, Math.floor(bytes)))
}

export const egressLimitToMb = (value: unknown): number => Math.round(normalizeEgressLimitBytes(value) / MB)

/** For example 1 GB or 1536 MB. */
export const formatEgressLimitMb = (mb: number): string =>
  mb >= 1024 && mb % 1024 === 0 ? `${mb / 1024} GB` : `${mb} MB`

const YUAN_PER_GB = 0.8
const YUAN_PER_CREDIT = 0.0057

/** What this amount of traffic costs. */
export const estimateEgressCredits = (bytes: number): number =>
  Math.round(((Math.max(0, bytes || 0) / 1_000_000_000) * YUAN_PER_GB) / YUAN_PER_CREDIT)

/** Only the fields that the user has changed, because another device may have changed the others. */
export function changedPermissions(before: JobPermissions, after: JobPermissions): Partial<JobPermissions> {
  const isChanged = ([key, isAllowed]: [string, boolean]) => isAllowed !== before.privacy[key]
  return {
    ...(after.egressMode !== before.egressMode && { egressMode: after.egressMode }),
    ...(after.egressLimitBytes !== before.egressLimitBytes && { egressLimitBytes: after.egressLimitBytes }),
    privacy: Object.fromEntries(Object.entries(after.privacy).filter(isChanged)),
  }
}

/** Replaces only the changed fields of `record`, so that newer values from another device are kept. */
export const withChangedPermissions = (record: JobPermissions, changes: Partial<JobPermissions>): JobPermissions => ({
  ...record,
  ...changes,
  privacy: { ...record.privacy, ...changes.privacy },
})

/** Turns any stored value into a complete record. Missing or invalid fields get their defaults. */
export function normalizeJobPermissions(value: unknown): JobPermissions {
  const { egressMode, egressLimitBytes, privacy } = (value ?? {}) as Partial<Record<keyof JobPermissions, unknown>>
  const chosen = (typeof privacy === 'object' && privacy ? privacy : {}) as Record<string, unknown>
  return {
    egressMode: egressMode === 'none' ? 'none' : 'open',
    egressLimitBytes: normalizeEgressLimitBytes(egressLimitBytes),
    privacy: Object.fromEntries(PRIVACY_SCOPES.map(({ key }) => [key, chosen[key] !== false])),
  }
}

const MAX_NAMED = 3

/** A one-line summary, for example: 可联网 · 可读随记、日记、目标等 5 项 */
export function summarizeJobPermissions({ egressMode, privacy }: JobPermissions): string {
  const labels = PRIVACY_SCOPES.filter(({ key }) => privacy[key]).map(({ label }) => label)
  const named = labels.slice(0, MAX_NAMED).join('、')
  const rest = labels.length > MAX_NAMED ? `等 ${labels.length} 项` : ''
  const reads = labels.length === PRIVACY_SCOPES.length ? '可读全部数据' : `可读${named}${rest}`
  return `${egressMode === 'open' ? '可联网' : '不联网'} · ${labels.length ? reads : '不读取隐私数据'}`
}
