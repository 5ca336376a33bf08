import { Copy } from 'lucide-react'
import { cn } from '@/ui/cn'
import { copyWithToast } from '@/ui/form/copyWithToast'

/**
 * Shows the recovery code in thirteen groups, four per line, so that it is easy to copy by hand. A click copies all of
 * it.
 */
export function RecoveryCodeBox({ code, className }: { code: string; className?: string }) {
  const groups = code.split('-')
  return (
    <button
      type="button"
      onClick={() => void copyWithToast(code, '恢复码已复制', '复制失败，请手动抄写')}
      className={cn(
        'relative grid w-full grid-cols-[repeat(4,auto)] justify-between gap-y-2 rounded-control bg-fill px-5 py-4 text-left font-mono text-[1.0625rem] leading-6 font-semibold tracking-wide transition-colors hover:bg-fill-hover',
        className,
      )}
    >
      <span className="sr-only">复制恢复码</span>
      {groups.map((group, index) => (
        <span key={index}>
          {group}
          {index < groups.length - 1 && <span className="ml-0.5 font-normal text-muted-foreground">-</span>}
        </span>
      ))}
      <Copy className="absolute right-5 bottom-5 size-4 text-muted-foreground" />
    </button>
  )
}
