/** Small copies of photos for lists: each tile would decode 27 MB, and scrolling would stop for it. */
import { mediaOf, SMALL_WIDTH } from './media.ts'
import { smallNameOf, type Bytes } from './storage/FileStore.ts'
import type { World } from './World.ts'

/** By the photo's id. A list and a card may ask for the same one at once. */
const making = new Map<string, Promise<Bytes | undefined>>()

/** Made when it is first asked for, then kept. Nothing for what moves or can't be read: that is sent whole. */
export async function readSmallPicture(world: World, id: string): Promise<Bytes | undefined> {
  const kept = await world.files.read(smallNameOf(id))
  if (kept) return kept
  const begun = making.get(id) ?? make(world, id).finally(() => making.delete(id))
  making.set(id, begun)
  return begun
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

async function shrink(photo: Bytes): Promise<Bytes | undefined> {
  try {
    // Not with the server's start: on a machine for which the library has no build, photos stay whole.
    const { default: sharp } = await import('sharp')
    const picture = sharp(photo)
    if (((await picture.metadata()).pages ?? 1) > 1) return undefined
    const size = { width: SMALL_WIDTH, withoutEnlargement: true }
    return new Uint8Array(await picture.autoOrient().resize(size).webp({ effort: 0 }).toBuffer())
  } catch {
    return undefined
  }
}
