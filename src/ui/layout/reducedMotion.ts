export const REDUCED_MOTION_QUERY = '(prefers-reduced-motion: reduce)'

/** Whether the user has switched on reduced motion in the system settings. Style sheets use the media query instead. */
export const prefersReducedMotion = (): boolean => window.matchMedia(REDUCED_MOTION_QUERY).matches

/**
 * The `behavior` for scrolling by script. With reduced motion, the style sheet turns smooth scrolling off, but that has
 * no effect on calls that set a `behavior`.
 */
export const gentleScroll = (): ScrollBehavior => (prefersReducedMotion() ? 'auto' : 'smooth')
