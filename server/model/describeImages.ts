/** Describes photos and videos with a model that can see. Of a video, the model gets a few frames. */
import type { Media } from '../media.ts'
import { shareRunningJobs } from '../queues.ts'
import { NO_DESCRIPTION, type ImageDescription, type Recognition } from '../services/Recognition.ts'
import type { Bytes } from '../storage/FileStore.ts'
import type { World } from '../World.ts'
import { loadPicture } from './attachments.ts'
import type { Model } from './connectModel.ts'

const CAPTION = `用一两句话写出画面里有什么，像照片下面的说明，以后能按它找到。看得清的招牌和文字也写出来。不猜是谁，不评价，只给出说明。`
const chaptersOf = (count: number) =>
  `这 ${count} 张画面依次出自一段视频。第一行写整段视频的说明，后面一张画面一行，只写那时发生了什么。`

const MAX_CHAPTERS = 4
const MIN_CHAPTER_SECONDS = 5

export function createImageDescriber(world: World, model: Model): Recognition['describeImage'] {
  /** If the model takes too long, the app sends the request again. Both requests then wait for the same description. */
  const looking = shareRunningJobs<ImageDescription>()

  const look = async (media: Media): Promise<ImageDescription> => {
    const seconds = media.type === 'video' ? (media.duration ?? 0) : 0
    const count = Math.max(1, Math.min(MAX_CHAPTERS, Math.floor(seconds / MIN_CHAPTER_SECONDS)))
    const part = seconds / count
    const pictures: Bytes[] = []
    for (let at = 0; at < count; at++) {
      const picture = await loadPicture(world, media, (at + 0.5) * part)
      if (!picture) return NO_DESCRIPTION
      pictures.push(picture)
    }
    const instructions = count > 1 ? `${CAPTION}\n${chaptersOf(count)}` : CAPTION
    const text = await model.write({ instructions, requests: '写说明。', pictures })
    const [description = '', ...lines] = text.split(/\s*\n\s*/)
    if (count === 1 || lines.length !== count) return { description: text, segments: [] }
    const segments = lines.map((line, at) => ({
      startSec: at * part,
      endSec: (at + 1) * part,
      description: line.replace(/^(?:[-*•]|\d+[.、：:])\s*/, ''),
    }))
    return { description, segments }
  }

  return (media) => looking(media.id, () => look(media))
}
