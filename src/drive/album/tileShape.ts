import { clamp } from '@/core/clamp'

interface Size {
  width: number
  height: number
}

/** Limits the aspect ratio: the tile of a long screenshot would be too thin to see or to tap. */
export const tileShape = ({ width, height }: Size): Size => ({ width: clamp(width, height / 2, height * 3), height })
