export const REDUCED_MOTION_QUERY = '(prefers-reduced-motion: reduce)'

/** Whether the user has asked the system for less movement. Style sheets know by themselves; scripts have to ask. */
export const prefersReducedMotion = (): boolean => window.matchMedia(REDUCED_MOTION_QUERY).matches

/** For scrolling by script. The style sheet's own rule reaches only scrolling that names no behaviour. */
export const gentleScroll = (): ScrollBehavior => (prefersReducedMotion() ? 'auto' : 'smooth')
