/** 125 → 2 分 5 秒 */
export function formatPlannedTime(planned: number): string {
  const seconds = Math.max(0, Math.round(planned) || 0)
  const minutes = Math.floor(seconds / 60)
  const rest = seconds % 60
  if (!minutes) return `${rest} 秒`
  return rest ? `${minutes} 分 ${rest} 秒` : `${minutes} 分钟`
}
