/**
 * Until January 2027 this server invented transcripts, image descriptions and places. The first start of a later
 * release removes them, so that users don't take them for their own words.
 */
import { updateSavedCards } from '../assistant/savedCards.ts'
import { placeAt } from '../jottings/places.ts'
import { allMediaOf } from '../media.ts'
import { subtitlesOf } from '../media/subtitles.ts'
import { callRecordsOf } from '../resources/callRecords.ts'
import type { World } from '../World.ts'
import { FAKE_DESCRIPTIONS, FAKE_TRANSCRIPTS } from './fakeRecognition.ts'

/** The place that was invented for every photo. */
const INVENTED_PLACE = '滨江步道'
const SERVER = 'server'

interface Spoken {
  type: string
  content?: string
  voiceText?: string
}

export function deleteInventedResults(world: World): void {
  const done = world.records.table('mends')
  // This runs only once, because later a real transcript may contain such a sentence.
  if (done.find(SERVER, 'invented')) return
  const isInvented = (text = '') => FAKE_TRANSCRIPTS.includes(text)
  for (const name of ['messages', 'groupMessages']) {
    const table = world.records.table<Spoken>(name)
    for (const message of table.ofAllUsers()) {
      const { type, content, voiceText } = message
      // A text that the user has corrected by hand is kept.
      const said = (text?: string) => (isInvented(text) ? '' : text)
      if (type === 'voice' && [content, voiceText].some(isInvented))
        table.update(message, { content: said(content), voiceText: said(voiceText) })
    }
  }
  for (const call of callRecordsOf(world).ofAllUsers()) {
    const nothing = { transcript: [], summary: '' }
    callRecordsOf(world).update(call, nothing)
    updateSavedCards(world, call.userId, call.id, nothing)
  }
  for (const each of subtitlesOf(world).ofAllUsers()) subtitlesOf(world).remove(each)
  const files = allMediaOf(world)
  for (const file of files.ofAllUsers()) {
    const { aiDescription, locationName, latitude, longitude } = file
    if (FAKE_DESCRIPTIONS.includes(aiDescription ?? '')) files.update(file, { aiDescription: null, aiSegments: [] })
    if (locationName === INVENTED_PLACE && latitude && !placeAt(latitude, longitude))
      files.update(file, { locationName: null })
  }
  done.insert(SERVER, { id: 'invented' })
}
