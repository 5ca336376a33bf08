/** Elements for the layout of a block, and for its plain text. */
import { cn } from '@/ui/cn'
import type { UiElement } from '../catalog/ChatUiCatalog'

const GAPS = new Map<unknown, string>([
  [undefined, 'gap-3'],
  ['sm', 'gap-1.5'],
  ['md', 'gap-3'],
  ['lg', 'gap-5'],
])

export const Stack = ({ props: { direction, gap }, children }: UiElement<'Stack'>) => (
  <div className={cn('flex min-w-0', direction === 'row' ? 'flex-wrap items-start' : 'flex-col', GAPS.get(gap))}>
    {children}
  </div>
)

export const Grid = ({ props: { columns, items = [] } }: UiElement<'Grid'>) => (
  <ul className={cn('grid gap-1.5', columns === 3 ? 'grid-cols-3' : 'grid-cols-2')}>
    {items.map((item, at) => (
      <li key={at} className="min-w-0 rounded-inner border border-border px-2.5 py-1.5 text-sm wrap-anywhere">
        {item}
      </li>
    ))}
  </ul>
)

const LEVELS = new Map<unknown, string>([
  [1, 'text-base'],
  [2, 'text-sm'],
  [undefined, 'text-sm'],
  [3, 'text-xs text-muted-foreground'],
])

export const Heading = ({ props: { text, level } }: UiElement<'Heading'>) => (
  <h4 className={cn('font-semibold wrap-anywhere', LEVELS.get(level))}>{text}</h4>
)

export const Text = ({ props: { text } }: UiElement<'Text'>) => (
  <p className="text-sm wrap-anywhere whitespace-pre-line">{text}</p>
)

export const Divider = ({ props: { label } }: UiElement<'Divider'>) => (
  <div role="separator" aria-label={label || undefined} className="flex items-center gap-3">
    <span className="h-px flex-1 bg-border" />
    {label && <span className="text-xs text-muted-foreground">{label}</span>}
  </div>
)

export const Code = ({ props: { code, language } }: UiElement<'Code'>) => (
  <figure className="min-w-0 rounded-inner bg-fill px-3 py-2">
    {language && <figcaption className="text-2xs text-muted-foreground">{language.toUpperCase()}</figcaption>}
    <pre tabIndex={0} aria-label="代码" className="overflow-x-auto font-mono text-xs leading-5 whitespace-pre">
      {code}
    </pre>
  </figure>
)
