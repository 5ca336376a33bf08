/** Input fields that several tools have in common. */
import { z } from 'zod'

export const day = z
  .string()
  .regex(/^\d{4}-\d{2}-\d{2}$/)
  .describe('YYYY-MM-DD')
export const time = z
  .string()
  .regex(/^([01]\d|2[0-3]):[0-5]\d$/)
  .describe('HH:mm')
export const words = z.string().trim().min(1).max(20_000)

const NAMES_NOTHING =
  /^[这那个一下吧呢吗啊呀哦嘛呗哈啦了的它我你请帮就也再是叫要件条些\s\p{P}]*(?:习惯|目标|待办|提醒|事情?)?$/u
/** Whether a text can be a name. Words such as 这个 or 吧 are only the rest of a sentence that wasn't understood. */
export const isName = (said: string): boolean => !NAMES_NOTHING.test(said)
export const naming = words.refine(isName, '没有听清名字')
