import { allMediaOf } from '../media.ts'
import { drawPicture } from '../scenes/drawPicture.ts'
import { smallNameOf } from '../storage/FileStore.ts'
import { createTestServer } from '../testServer.ts'

async function start() {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const ask = (path: string, init?: RequestInit) =>
    server.fetch(path, { ...init, headers: { Authorization: `Bearer ${token}` } })
  const upload = async (file: File) => {
    const form = new FormData()
    form.append('file', file)
    const answer = await ask('/api/upload/image', { method: 'POST', body: form })
    return (await answer.json()) as { id: string; url: string; thumbnailUrl: string }
  }
  const read = async (url: string) => {
    const response = await server.fetch(url)
    return { status: response.status, size: (await response.arrayBuffer()).byteLength }
  }
  return { server, user, ask, upload, read }
}
const png = (width: number, height: number) => new File([drawPicture(width, height)], 'sea.png', { type: 'image/png' })

test('lists get a small picture, and the viewer the whole photo', async () => {
  const { server, upload, read, ask } = await start()
  const file = png(1600, 1200)
  const photo = await upload(file)
  const sizes = await Promise.all([photo.thumbnailUrl, photo.thumbnailUrl, photo.url].map(read))
  expect(sizes[2]!.size).toBe(file.size)
  const small = await server.world.files.read(smallNameOf(photo.id))
  expect(sizes.slice(0, 2)).toEqual([small, small].map((bytes) => ({ status: 200, size: bytes!.length })))
  const { default: sharp } = await import('sharp')
  expect(await sharp(small).metadata()).toMatchObject({ width: 800, height: 600 })

  const hits = (await (await ask('/api/search?q=sea')).json()) as { extra: { thumbnailUrl: string } }[]
  expect((await read(hits[0]!.extra.thumbnailUrl)).size).toBe(file.size)
})

test('small, animated, SVG and broken pictures are sent unchanged', async () => {
  const { upload, read } = await start()
  const little = await upload(png(480, 320))
  expect(little.thumbnailUrl).toBe(little.url)
  const { default: sharp } = await import('sharp')
  const gif = await sharp(await png(900, 900).arrayBuffer())
    .gif()
    .toBuffer()
  const moving = await upload(new File([new Uint8Array(gif)], 'a.gif', { type: 'image/gif' }))
  expect(moving.thumbnailUrl).toBe(moving.url)
  const half = png(1600, 1200).slice(0, 900)
  const broken = await upload(new File([half], 'b.png', { type: 'image/png' }))
  expect(broken.thumbnailUrl).not.toBe(broken.url)
  expect(await read(broken.thumbnailUrl)).toEqual({ status: 200, size: 900 })
  // An image library would need 90 seconds to find the size of this drawing. So the test times out if the server lets a
  // library read SVG files.
  const parts = [1, 2, 3, 4].map((at) => `<g id="g${at}">${`<use href="#g${at - 1}"/>`.repeat(10)}</g>`)
  const nested = `<g id="g0"><text>${'字a'.repeat(200)}</text></g>${parts.join('')}`
  for (const [size, content] of [
    ['width="900" height="900"', ''],
    ['', nested],
  ]) {
    const drawing = new File([`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${content}</svg>`], 'c.svg')
    const { url } = await upload(drawing)
    expect((await read(`${url}&x-oss-process=image/resize,w_800`)).size).toBe(drawing.size)
  }
})

test('the small copy of a photo is removed when the photo becomes private or is deleted', async () => {
  const { server, user, ask, upload, read } = await start()
  const isKept = async (id: string) => Boolean(await server.world.files.read(smallNameOf(id)))
  const [hidden, late, deleted] = [
    await upload(png(1600, 1200)),
    await upload(png(1600, 1200)),
    await upload(png(900, 9)),
  ]
  await Promise.all([hidden, deleted].map(({ thumbnailUrl }) => read(thumbnailUrl)))
  expect([await isKept(hidden.id), await isKept(deleted.id)]).toEqual([true, true])

  // The second photo becomes private while its small copy is still being made.
  const reading = read(late.thumbnailUrl)
  const media = allMediaOf(server.world)
  media.update(media.find(user.id, late.id)!, { privacy: true })
  await reading
  const body = JSON.stringify({ privacy: true })
  expect((await ask(`/api/privacy/vault/files/${hidden.id}/toggle`, { method: 'POST', body })).status).toBe(200)
  expect((await ask(`/api/upload/${deleted.id}?hard=true`, { method: 'DELETE' })).status).toBe(200)
  expect((await read(hidden.thumbnailUrl)).status).toBe(403)
  expect(await Promise.all([hidden, late, deleted].map(({ id }) => isKept(id)))).toEqual([false, false, false])
})
