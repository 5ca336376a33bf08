import type { ComponentPropsWithRef, ElementType } from 'react'

export type SurfaceKind = 'content' | 'chrome' | 'overlay' | 'raised'

type SurfaceProps<Element extends ElementType> = Omit<ComponentPropsWithRef<Element>, 'as' | 'variant'> & {
  variant?: SurfaceKind
  as?: Element
  'data-slot'?: string
}

/** A container with a background. Its colours, border and shadow come from the theme and depend on `variant`. */
export function Surface<Element extends ElementType = 'div'>(props: SurfaceProps<Element>) {
  const { variant = 'content', as: Tag = 'div', ...rest } = props as SurfaceProps<ElementType>
  return <Tag data-slot="surface" {...rest} data-surface={variant} />
}
