import type { KeyboardEvent, SVGProps } from 'react'

/** Makes an SVG shape work like a button. */
export const asButton = (label: string, onPress: () => void): SVGProps<SVGGElement> => ({
  role: 'button',
  tabIndex: 0,
  'aria-label': label,
  onClick: onPress,
  onKeyDown: (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    event.preventDefault()
    onPress()
  },
})
