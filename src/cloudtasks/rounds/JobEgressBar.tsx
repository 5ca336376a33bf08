import { ChevronDown, Globe, ShieldAlert } from 'lucide-react'
import { useState } from 'react'
import type { JobEgress } from '@/services/RemoteJobsApi'
import { cn } from '@/ui/cn'
import { PageContainer } from '@/ui/page/PageContainer'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { egressFigures } from './egressFigures'
import { formatEgressBytes } from './roundTexts'

const BARS = { plain: 'bg-muted-foreground', care: 'bg-warning', bad: 'bg-destructive' }

/** How much data the latest round has sent to the internet, and to which hosts. */
export function JobEgressBar({ egress }: { egress?: JobEgress | null }) {
  const [isOpen, setIsOpen] = useState(false)
  const figures = egressFigures(egress)
  if (!figures) return null
  const { text, warning, isBlocked, tone, percent, domains, total } = figures
  const Icon = isBlocked ? ShieldAlert : Globe
  return (
    <div className="relative shrink-0 border-b border-border text-xs text-muted-foreground tabular-nums">
      <PageContainer maxWidth="desktop">
        <button
          type="button"
          disabled={!domains.length}
          aria-expanded={domains.length ? isOpen : undefined}
          onClick={() => setIsOpen(!isOpen)}
          className="flex h-10 max-w-full items-center gap-1.5 -outline-offset-2 md:h-7"
        >
          <Icon size={15} aria-hidden className={cn('shrink-0', isBlocked && 'text-destructive')} />
          <span className="truncate">{text}</span>
          {warning && (
            <span className={cn('shrink-0', isBlocked ? 'text-destructive' : 'text-warning')}>· {warning}</span>
          )}
          {domains.length > 0 && (
            <ChevronDown size={15} aria-hidden className={cn('shrink-0', isOpen && 'rotate-180')} />
          )}
        </button>
        {isOpen && domains.length > 0 && (
          <ul className="max-h-40 overflow-y-auto pb-2">
            {domains.map(({ host, requests = 0, bytesOut }) => (
              <li key={host} className="flex justify-between gap-3 py-1">
                <span className="truncate text-foreground">{host}</span>
                <span className="shrink-0">
                  {requests} 次 · {formatEgressBytes(bytesOut)}
                </span>
              </li>
            ))}
            {total > domains.length && (
              <li className="py-1">
                共 {total} 个域名，仅显示前 {domains.length}
              </li>
            )}
          </ul>
        )}
      </PageContainer>
      {percent !== undefined && (
        <ProgressBar
          value={percent}
          ariaLabel="出网流量"
          className="absolute inset-x-0 -bottom-px h-0.5 rounded-none bg-transparent"
          barClassName={cn('rounded-none', BARS[tone])}
        />
      )}
    </div>
  )
}
