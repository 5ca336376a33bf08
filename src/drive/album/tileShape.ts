import { clamp } from '@/core/clamp'

interface Size {
  width: number
  height: number
}

/** A long screenshot in its own proportions would be a thread that is neither seen nor hit. */
export const tileShape = ({ width, height }: Size): Size => ({ width: clamp(width, height / 2, height * 3), height })
