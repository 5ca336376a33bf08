/** Elements for several items: lists, tables, timelines, badges. */
import { Check } from 'lucide-react'
import { cn } from '@/ui/cn'
import type { UiElement } from '../catalog/ChatUiCatalog'

export const List = ({ props: { items = [], ordered } }: UiElement<'List'>) => (
  <ul className="flex flex-col gap-2 text-sm">
    {items.map(({ title, meta, done }, at) => (
      <li key={at} className="flex gap-2.5">
        <span
          role="img"
          aria-label={done ? '已完成' : '未完成'}
          className={cn(
            'mt-px grid size-5 shrink-0 place-items-center rounded-full',
            done ? 'bg-primary-soft text-primary' : 'border-[1.5px] border-input',
          )}
        >
          {done && <Check size={12} strokeWidth={2.75} aria-hidden />}
        </span>
        <span className="min-w-0 flex-1">
          <span className={cn(done && 'text-muted-foreground line-through decoration-input')}>
            {ordered && !done && `${at + 1}. `}
            {title}
          </span>
          {meta && <span className="block text-xs text-muted-foreground">{meta}</span>}
        </span>
      </li>
    ))}
  </ul>
)

export const Table = ({ props: { columns = [], rows = [] } }: UiElement<'Table'>) => (
  <div tabIndex={0} role="region" aria-label="表格" className="overflow-x-auto">
    <table className="w-full text-left text-sm tabular-nums">
      <thead>
        <tr>
          {columns.map((column, at) => (
            <th key={at} scope="col" className={cn(CELL, 'text-xs font-normal text-muted-foreground')}>
              {column}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row: string[] | null, at) => (
          <tr key={at} className="border-t border-border">
            {columns.map((_, column) => (
              <td key={column} className={CELL}>
                {row?.[column]}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)
const CELL = 'min-w-16 py-1.5 pr-3 align-top last:pr-0 not-first:last:text-right'

export const KeyValue = ({ props: { items = [] } }: UiElement<'KeyValue'>) => (
  <dl className="text-sm">
    {items.map(({ label, value }, at) => (
      <div key={at} className="flex justify-between gap-4 border-border py-1.5 not-first:border-t">
        <dt className="max-w-3/5 shrink-0 text-muted-foreground">{label}</dt>
        <dd className="min-w-0 text-right wrap-anywhere">{value}</dd>
      </div>
    ))}
  </dl>
)

export const Timeline = ({ props: { items = [] } }: UiElement<'Timeline'>) => (
  <ol className="text-sm">
    {items.map(({ title, meta, time }, at) => (
      <li key={at} className="group relative pb-2.5 pl-7.5 last:pb-0">
        <span aria-hidden className="absolute top-1.75 left-1.5 size-2 rounded-full bg-input" />
        <span aria-hidden className="absolute top-4.5 -bottom-1.5 left-[9.5px] w-px bg-border group-last:hidden" />
        <span className="font-semibold">{title}</span>
        {time && <time className="ml-2 text-xs text-muted-foreground tabular-nums">{time}</time>}
        {meta && <p className="text-xs text-muted-foreground">{meta}</p>}
      </li>
    ))}
  </ol>
)

const TONES = new Map<unknown, string>([
  ['primary', 'bg-primary-soft text-primary'],
  ['success', 'bg-success-soft text-success'],
  ['warn', 'bg-warning-soft text-warning'],
])

export const Badge = ({ props: { items = [] } }: UiElement<'Badge'>) => (
  <ul className="flex flex-wrap gap-1.5 text-xs">
    {items.map(({ text, tone }, at) => (
      <li key={at} className={cn('rounded-full px-2.5 py-0.5', TONES.get(tone) ?? 'bg-fill text-muted-foreground')}>
        {text}
      </li>
    ))}
  </ul>
)
