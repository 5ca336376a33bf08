import { ChevronRight, ListChecks, ShieldAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { MessageCardShell } from '../../MessageCardShell'
import type { AdminProposal } from './adminInlineApi'

interface AdminActionCardProps {
  proposal: AdminProposal
  busy: boolean
  error: string
  onContinue: () => void
  onCancel: () => void
  /** The form in which administrators verify their identity. It replaces the buttons. */
  verification?: ReactNode
}

export function AdminActionCard({ proposal, busy, error, onContinue, onCancel, verification }: AdminActionCardProps) {
  const [operation] = proposal.operations
  if (!operation) return null
  const { type, summary, payload = {} } = operation
  const isDestructive = type === 'admin_assistant_destructive_operation'
  const Icon = isDestructive ? ShieldAlert : ListChecks
  const fields = Object.entries(payload).filter(
    (field): field is [string, string] => typeof field[1] === 'string' && field[1] !== '',
  )
  const expiry = formatExpiry(proposal.expiresAt)
  return (
    <MessageCardShell inChat className="flex max-w-86 flex-col gap-2.5">
      <header className="flex items-center gap-2.5">
        <span
          className={cn(
            'grid size-8.5 shrink-0 place-items-center rounded-inner',
            isDestructive ? 'bg-destructive-soft text-destructive' : 'bg-primary-soft text-primary',
          )}
        >
          <Icon size={20} aria-hidden />
        </span>
        <div className="min-w-0">
          <h3 className="font-semibold">{summary}</h3>
          {summary === '封禁用户' && <p className="text-xs text-muted-foreground">封禁后，该账号将无法登录。</p>}
        </div>
      </header>
      {fields.length > 0 && (
        <dl className="flex max-h-[40dvh] flex-col gap-1 overflow-y-auto border-t border-border pt-2.5">
          {fields.map(([name, value]) => (
            <div key={name} className="grid grid-cols-[6rem_minmax(0,1fr)] gap-2">
              <dt className="wrap-anywhere text-muted-foreground">{name}</dt>
              <dd className="break-all whitespace-pre-wrap">{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
      {verification || (
        <div className="flex items-center gap-2">
          <p className="min-w-0 flex-1 text-xs text-muted-foreground tabular-nums">{expiry && `${expiry} 前有效`}</p>
          <Button size="sm" variant="ghost" disabled={busy} onClick={onCancel}>
            取消
          </Button>
          <Button
            size="sm"
            variant={isDestructive ? 'destructive' : 'default'}
            className="pr-2"
            disabled={busy}
            onClick={onContinue}
          >
            验证身份
            <ChevronRight size={16} aria-hidden />
          </Button>
        </div>
      )}
    </MessageCardShell>
  )
}

function formatExpiry(expiresAt?: string): string {
  const moment = new Date(expiresAt ?? '')
  if (Number.isNaN(moment.getTime())) return ''
  const isToday = toLocalDateKey(moment) === toLocalDateKey()
  return moment.toLocaleString(undefined, {
    ...(!isToday && { month: 'numeric', day: 'numeric' }),
    hour: '2-digit',
    minute: '2-digit',
  })
}
