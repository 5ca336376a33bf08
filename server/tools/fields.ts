/** What many tools ask for. */
import { z } from 'zod'

export const day = z.string().regex(/^\d{4}-\d{2}-\d{2}$/)
export const time = z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/)
export const words = z.string().trim().min(1).max(20_000)
