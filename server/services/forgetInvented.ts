/** Until January 2027 every server made up what it heard and saw. Nobody is to find that again as their own words. */
import { placeAt } from '../jottings/places.ts'
import { allMediaOf } from '../media.ts'
import { subtitlesOf } from '../resources/subtitles.ts'
import type { World } from '../World.ts'
import { HEARD, SEEN } from './inventedSenses.ts'

/** Each photo was taken there. */
const INVENTED_PLACE = '滨江步道'

export function forgetInvented(world: World): void {
  const isInvented = (text = '') => HEARD.includes(text)
  // Whoever has put the words right by hand has said them.
  const said = (text?: string) => (isInvented(text) ? '' : text)
  for (const name of ['messages', 'groupMessages']) {
    const table = world.records.table<{ content?: string; voiceText?: string }>(name)
    for (const message of table.everyone()) {
      const { content, voiceText } = message
      if (isInvented(content) || isInvented(voiceText))
        table.update(message, { content: said(content), voiceText: said(voiceText) })
    }
  }
  const subtitles = subtitlesOf(world)
  for (const each of subtitles.everyone()) if (isInvented(each.text)) subtitles.remove(each)
  const files = allMediaOf(world)
  for (const file of files.everyone()) {
    const { aiDescription, locationName, latitude, longitude } = file
    if (SEEN.includes(aiDescription ?? '')) files.update(file, { aiDescription: null, aiSegments: [] })
    if (locationName === INVENTED_PLACE && latitude && !placeAt(latitude, longitude))
      files.update(file, { locationName: null })
  }
}
