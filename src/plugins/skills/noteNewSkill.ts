import { recordsChanged } from '@/localdata/queryCache/recordsChanged'

/** Call this after the assistant has saved a skill: open lists are reloaded. */
export function noteNewSkill(): undefined {
  recordsChanged('skill-packs')
}
