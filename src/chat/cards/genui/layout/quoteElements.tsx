/** Elements that stand out from the text: a callout, a quotation, a picture. */
import { cn } from '@/ui/cn'
import { LazyImage } from '@/ui/page/LazyImage'
import type { UiElement } from '../catalog/ChatUiCatalog'

const TONES = new Map<unknown, { box: string; title: string }>([
  ['info', { box: 'border-transparent bg-primary-soft', title: 'text-primary' }],
  ['warn', { box: 'border-transparent bg-warning-soft', title: 'text-warning' }],
  ['success', { box: 'border-transparent bg-success-soft', title: 'text-success' }],
])

export function Callout({ props: { tone, title, text } }: UiElement<'Callout'>) {
  const look = TONES.get(tone) ?? { box: 'border-border', title: '' }
  return (
    <div role="note" className={cn('rounded-inner border px-3 py-2 text-sm wrap-anywhere', look.box)}>
      {title && <p className={cn('font-semibold', look.title)}>{title}</p>}
      <p className="whitespace-pre-line">{text}</p>
    </div>
  )
}

export const Quote = ({ props: { text, author } }: UiElement<'Quote'>) => (
  <blockquote className="border-l-2 border-input pl-3 font-serif text-[0.9375rem] leading-relaxed wrap-anywhere">
    {text}
    {author && <footer className="font-sans text-xs text-muted-foreground">— {author}</footer>}
  </blockquote>
)

export const Image = ({ props: { url = '', alt, caption } }: UiElement<'Image'>) => (
  <figure>
    <LazyImage
      src={url}
      alt={alt ?? ''}
      rootMargin="600px"
      className="max-h-64 min-h-16 w-full rounded-inner border border-border object-cover"
    />
    {caption && <figcaption className="pt-1.5 text-xs text-muted-foreground">{caption}</figcaption>}
  </figure>
)
