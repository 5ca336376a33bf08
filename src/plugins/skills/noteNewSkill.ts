import { recordsChanged } from '@/localdata/queryCache/recordsChanged'

/** The assistant has saved a skill: whoever shows them asks again. */
export function noteNewSkill(): undefined {
  recordsChanged('skill-packs')
}
