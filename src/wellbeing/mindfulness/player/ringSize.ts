/** Of both faces. On a phone that lies on its side it leaves room for a button. */
export const RING_SIZE = 'min(76vw, 340px, 60dvh)'
