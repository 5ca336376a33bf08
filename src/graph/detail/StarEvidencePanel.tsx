import { ChevronDown } from 'lucide-react'
import { useId, useState } from 'react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { StarEvidenceList } from './StarEvidenceList'

/** The records that the star is based on. They are loaded when the panel is opened. */
export function StarEvidencePanel({ starId }: { starId: string }) {
  const [isOpen, setIsOpen] = useState(false)
  const isOnline = useOnlineStatus()
  const id = useId()
  return (
    <Surface className="rounded-card text-sm">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => setIsOpen(!isOpen)}
        className="flex min-h-row w-full items-center justify-between rounded-card px-4 py-2.5 text-left transition-colors hover:bg-fill"
      >
        依据与状态记录
        <ChevronDown
          size={18}
          aria-hidden
          className={cn('text-muted-foreground transition-transform duration-fast', isOpen && 'rotate-180')}
        />
      </button>
      <div id={id} hidden={!isOpen} className="px-4 pb-1">
        {isOpen &&
          (isOnline ? (
            <StarEvidenceList starId={starId} />
          ) : (
            <p className="border-t border-border py-3 text-muted-foreground">联网后查看原始记录。</p>
          ))}
      </div>
    </Surface>
  )
}
