import { recordsChanged } from '@/localdata/queryCache/recordsChanged'

/** The assistant has saved a skill: open lists ask again. */
export function noteNewSkill(): undefined {
  recordsChanged('skill-packs')
}
