/** Shows until when a proposal can be confirmed. */
export function ProposalExpiry({ expiresAt }: { expiresAt?: string | null }) {
  const moment = new Date(expiresAt ?? '')
  if (Number.isNaN(moment.getTime())) return null
  const time = moment.toLocaleString('zh-CN', {
    month: 'numeric',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hour12: false,
  })
  return <p className="text-xs text-muted-foreground tabular-nums">{time} 前有效，过期后需重新发起</p>
}
