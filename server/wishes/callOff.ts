/*
 * Takes back what was just begun: the words that close the last question pick the deed that undoes
 * it. When none of them fits, there is no reply.
 */
import { TO_STOP } from '../tools/calmTools.ts'
import { controlAudio, controlFocus, IF_BUSY } from '../tools/deviceTools.ts'
import { restoreLook, UNDO } from '../tools/lookTools.ts'
import { does, type Wish } from './Wish.ts'

const BEGUN = [
  [IF_BUSY, does(controlFocus, { action: 'stop' })],
  [TO_STOP, does(controlAudio, { action: 'stop' })],
  [UNDO, does(restoreLook, {})],
] as const

/** 算了，不看了: takes back what 小汐 has just begun. */
export const callOff: Wish = {
  heard: /^(?:算了|不用了?|不要了?|取消)(?:吧|啦)?(?:[，,](?:我|先)*不.{1,4}了)?[。!！]*$/,
  lead: ({ question }) => BEGUN.find(([said]) => question.endsWith(said))?.[1],
}
