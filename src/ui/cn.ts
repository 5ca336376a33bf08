import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

const LAYERS = 'sticky header float tabbar overlay dock sheet picker alert command drag offline toast launch'.split(' ')

// Tells tailwind-merge the names of our design tokens. Otherwise a caller's `p-card` or `text-2xs` would stand beside
// the component's class instead of replacing it.
const merge = extendTailwindMerge({
  extend: {
    classGroups: {
      z: [{ z: LAYERS }],
      duration: [{ duration: ['press', 'fast', 'base', 'slide', 'sheet-in', 'sheet-out'] }],
    },
    theme: {
      text: ['2xs'],
      leading: ['reading'],
      container: ['page'],
      animate: ['breathe'],
      breakpoint: ['tablet', 'desktop', 'wide'],
      radius: ['card', 'inner', 'control', 'bubble', 'panel'],
      shadow: ['card', 'raised', 'overlay'],
      spacing: [
        'gutter',
        'section',
        'stack',
        'card',
        'control',
        'control-sm',
        'touch',
        'row',
        'header',
        'tabbar',
        'safe-top',
        'safe-bottom',
      ],
    },
  },
})

/** Joins class names. If two of them set the same CSS property, the later one wins. */
export const cn = (...names: ClassValue[]): string => merge(clsx(names))
