import type { CSSProperties } from 'react'
import type { GrowthTemplate } from './growthTemplates'
import './growth.css'

const rgbOf = (hex: string): string => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16)).join(' ')

/** Props that apply a system's colours. Dialogs and sheets need them too, because they are outside the page. */
export const growthTheme = ({ theme: { primary, accent } }: GrowthTemplate, style: CSSProperties = {}) => ({
  'data-theme-preview-root': '',
  style: {
    '--grown-primary': primary,
    '--grown-rgb': rgbOf(primary),
    '--grown-accent': accent,
    ...style,
  } as CSSProperties,
})
