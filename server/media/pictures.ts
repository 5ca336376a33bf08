/** Small copies of photos for lists: each tile would decode 27 MB, and scrolling would stop for it. */
import { mediaOf, SMALL_WIDTH } from '../media.ts'
import { createQueue, shareRunningJobs } from '../queues.ts'
import { smallNameOf, type Bytes } from '../storage/FileStore.ts'
import type { World } from '../World.ts'

/** Not with the server's start: on a machine for which the library has no build, photos stay whole. */
async function loadSharp() {
  const { default: sharp } = await import('sharp')
  // Two kilobytes of a drawing can take minutes, only to find its size, while nobody's sign-in is checked.
  sharp.block({ operation: ['VipsForeignLoadSvg'] })
  return sharp
}

/** In pixels, as it is shown: phones keep a portrait lying on its side. Nothing where it can't be read. */
export const sizeOfPicture = (bytes: Bytes): Promise<{ width: number; height: number } | undefined> =>
  loadSharp()
    .then((sharp) => sharp(bytes).metadata())
    .then(({ autoOrient }) => autoOrient)
    .catch(() => undefined)

/** A list and a card may ask for the same photo. */
const making = shareRunningJobs<Bytes | undefined>()

/** Made when it is first asked for, then kept. Nothing for what moves or can't be read: that is sent whole. */
export async function readSmallPicture(world: World, id: string): Promise<Bytes | undefined> {
  const kept = await world.files.read(smallNameOf(id))
  return kept ?? making(id, () => make(world, id))
}

/** Of the small copy, for whoever reads no WebP. */
export async function readSmallJpeg(world: World, id: string): Promise<Bytes | undefined> {
  const small = await readSmallPicture(world, id)
  if (!small) return undefined
  const sharp = await loadSharp()
  return new Uint8Array(await sharp(small).flatten({ background: 'white' }).jpeg().toBuffer())
}

async function make(world: World, id: string): Promise<Bytes | undefined> {
  const photo = await world.files.read(id)
  const small = photo && (await shrink(photo))
  if (!small) return undefined
  // On a full disk it is made anew each time.
  await world.files.write(smallNameOf(id), small).catch((failure: unknown) => console.error('small picture', failure))
  // Meanwhile the photo was deleted, or went into the private space: no readable copy may outlive that.
  if (!mediaOf(world).findAnyones(id)) await world.files.remove(smallNameOf(id))
  return small
}

/** In pixels. A phone's photos have fewer, as a rule. */
const LARGE = 50_000_000
/** One such picture may fill two gigabytes. */
const inTurn = createQueue()

async function shrink(photo: Bytes): Promise<Bytes | undefined> {
  try {
    const sharp = await loadSharp()
    const picture = sharp(photo)
    const { pages = 1, width, height } = await picture.metadata()
    if (pages > 1) return undefined
    const size = { width: SMALL_WIDTH, withoutEnlargement: true }
    const draw = () => picture.autoOrient().resize(size).webp({ effort: 0 }).toBuffer()
    return new Uint8Array(await (width * height > LARGE ? inTurn(draw) : draw()))
  } catch {
    return undefined
  }
}
