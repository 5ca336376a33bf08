import { ChevronDown } from 'lucide-react'
import { useId, useState } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'

export function WorkspaceHelpBox({ onEdit, disabled }: { onEdit: () => void; disabled: boolean }) {
  const [isOpen, setIsOpen] = useState(false)
  const id = useId()
  return (
    <div className="-mb-1">
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={id}
        onClick={() => setIsOpen(!isOpen)}
        className={cn('flex items-center gap-1 text-xs text-muted-foreground hover:text-foreground', TOUCH_AREA)}
      >
        工作台怎么用？
        <ChevronDown size={14} aria-hidden className={cn('transition-transform', isOpen && 'rotate-180')} />
      </button>
      <div id={id} hidden={!isOpen} className="mt-3 rounded-card bg-fill p-card text-sm">
        <p>想记一件事？打开对应页签，有「新增」或「填写」的地方就能保存一条记录。</p>
        <p className="pt-2">
          想改页面？可以对岚汐说「帮我加一页周复盘，记下这周完成的事」。发送后可在这里看进度，预览满意再应用。
        </p>
        <Button
          variant="outline"
          size="sm"
          className="mt-3"
          disabled={disabled}
          onClick={() => {
            setIsOpen(false)
            onEdit()
          }}
        >
          去说说我想怎么改
        </Button>
      </div>
    </div>
  )
}
