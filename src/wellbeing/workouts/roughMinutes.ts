/** 90 → 约 2 分钟 */
export function roughMinutes(seconds = 0): string {
  const minutes = Math.round(seconds / 60)
  return minutes > 0 ? `约 ${minutes} 分钟` : '不足 1 分钟'
}
