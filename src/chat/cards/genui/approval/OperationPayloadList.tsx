import { useId, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { ProposalOperation } from '@/services/ProposalsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { operationFields } from './operationFields'

/** The fields of an operation. A long list is folded, and the user can expand it. */
export function OperationPayloadList({ operation }: { operation: ProposalOperation }) {
  const fields = useMemo(() => operationFields(operation), [operation])
  const [isExpanded, setIsExpanded] = useState(false)
  const [isOverflowing, setIsOverflowing] = useState(false)
  const list = useRef<HTMLDListElement>(null)
  const listId = useId()
  useLayoutEffect(() => {
    const box = list.current
    if (box && !isExpanded) setIsOverflowing(box.scrollHeight > box.clientHeight + 1)
  }, [fields, isExpanded])
  if (!fields.length) return null
  return (
    <div>
      <dl
        ref={list}
        id={listId}
        className={cn(
          'flex flex-col gap-1',
          isExpanded ? 'max-h-[70dvh] overflow-y-auto overscroll-contain' : 'max-h-20 overflow-hidden',
          !isExpanded && isOverflowing && 'mask-[linear-gradient(#000_60%,transparent)]',
        )}
      >
        {fields.map(({ name, label, value }) => (
          <div key={name} className="grid grid-cols-[7rem_minmax(0,1fr)] gap-2">
            <dt className="wrap-anywhere text-muted-foreground">{label}</dt>
            <dd className="wrap-anywhere whitespace-pre-wrap">{value}</dd>
          </div>
        ))}
      </dl>
      {(isExpanded || isOverflowing) && (
        <Button
          variant="link"
          size="xs"
          className="-ml-2.5"
          aria-expanded={isExpanded}
          aria-controls={listId}
          onClick={() => setIsExpanded(!isExpanded)}
        >
          {isExpanded ? '收起' : '查看更多'}
        </Button>
      )}
    </div>
  )
}
