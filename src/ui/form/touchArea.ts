/**
 * Small controls keep their look; the finger gets 44 px around their middle. Without a transform, which
 * old web views would leave out and so put the area over the row below.
 */
export const TOUCH_AREA =
  "relative after:absolute after:inset-[min(0px,calc((100%-var(--touch))/2))] after:content-['']"
