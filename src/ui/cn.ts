import { clsx, type ClassValue } from 'clsx'
import { extendTailwindMerge } from 'tailwind-merge'

// Names of our own tokens, so that a caller's `p-card` or `text-2xs` replaces the component's.
const merge = extendTailwindMerge({
  extend: {
    classGroups: {
      z: [{ z: ['sticky', 'header', 'float', 'tabbar', 'overlay', 'dock', 'sheet', 'picker', 'alert', 'command'] }],
    },
    theme: {
      text: ['2xs'],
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

/** Joins class names; of two that set the same thing, the later wins. */
export const cn = (...names: ClassValue[]): string => merge(clsx(names))
