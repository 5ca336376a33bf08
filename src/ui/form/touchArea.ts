/**
 * Enlarges the touch target of a small control to 44 px around its centre, without changing its look. It uses no
 * transform, because old web views would ignore that and put the area over the row below.
 */
export const TOUCH_AREA =
  "relative after:absolute after:inset-[min(0px,calc((100%-var(--touch))/2))] after:content-['']"
