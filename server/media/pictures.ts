/**
 * Small copies of photos for lists. A full-size photo takes 27 MB once decoded, and a list of them would not scroll
 * smoothly.
 */
import { mediaOf, SMALL_WIDTH } from '../media.ts'
import { createQueue, shareRunningJobs } from '../queues.ts'
import { smallNameOf, type Bytes } from '../storage/FileStore.ts'
import type { World } from '../World.ts'

/**
 * The library `sharp` is loaded on demand. On a machine for which it has no build, the server still starts, and sends
 * photos in full size.
 */
async function loadSharp() {
  const { default: sharp } = await import('sharp')
  // SVG is blocked, because finding the size of a drawing of 2 KB can take minutes. This work runs in the same threads
  // as the check of sign-in tokens, so other requests would have to wait.
  sharp.block({ operation: ['VipsForeignLoadSvg'] })
  return sharp
}

/** The size in pixels as displayed: phones may store an upright photo sideways. `undefined` when it can't be read. */
export const sizeOfPicture = (bytes: Bytes): Promise<{ width: number; height: number } | undefined> =>
  loadSharp()
    .then((sharp) => sharp(bytes).metadata())
    .then(({ autoOrient }) => autoOrient)
    .catch(() => undefined)

/** Makes only one copy if a list and a card request the same photo at once. */
const making = shareRunningJobs<Bytes | undefined>()

/**
 * The small copy of a photo, made on the first request and then stored. `undefined` for animated and unreadable
 * pictures, which are sent in full size.
 */
export async function readSmallPicture(world: World, id: string): Promise<Bytes | undefined> {
  const kept = await world.files.read(smallNameOf(id))
  return kept ?? making(id, () => make(world, id))
}

/** The small copy as a JPEG, for services that can't read WebP. */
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
  // On a full disk the copy can't be stored, so it is made again for each request.
  await world.files.write(smallNameOf(id), small).catch((failure: unknown) => console.error('small picture', failure))
  // The photo may have been deleted or have become private meanwhile. Then no readable copy may stay.
  if (!mediaOf(world).findOfAnyUser(id)) await world.files.remove(smallNameOf(id))
  return small
}

/** In pixels. Photos from phones usually have fewer. */
const LARGE = 50_000_000
/** Large pictures are processed one at a time, because each may take two gigabytes of memory. */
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
