import { allMediaOf, mediaOf } from '../media.ts'
import { createTestServer } from '../testServer.ts'

test('a course that is sent twice has only one sound for each step', async () => {
  const server = createTestServer()
  const { token, user } = await server.signIn()
  const body = JSON.stringify({ clientId: 'course 1', title: '晨练', steps: [{ title: '深蹲' }] })
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const send = () => server.fetch('/api/workout/plans', { method: 'POST', headers, body })
  await send()
  const { steps } = (await (await send()).json()) as { steps: { voiceUrl: string }[] }
  expect(mediaOf(server.world).all(user.id)).toHaveLength(1)
  expect((await server.fetch(steps[0]!.voiceUrl)).status).toBe(200)
})

test.each([{ privacy: true }, { deletedAt: '2026-05-01T10:00:00.000Z' }])(
  'a course that is saved while its picture and music have %o gets them back afterwards',
  async (away) => {
    const server = createTestServer()
    const { token, user } = await server.signIn()
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const ask = async (method: string, path: string, body?: object) => {
      const answer = await server.fetch(`/api/workout/plans${path}`, { method, headers, body: JSON.stringify(body) })
      return (await answer.json()) as { id: string; steps: object[]; music: { id: string } | null }
    }
    const media = allMediaOf(server.world)
    const add = (type: string, mimeType: string) => media.insert(user.id, { type, mimeType, filename: type, size: 1 })
    const [picture, music] = [add('image', 'image/png'), add('audio', 'audio/mpeg')]
    const steps = [{ title: '深蹲', mediaFileId: picture.id, mediaType: 'image' }]
    const { id } = await ask('POST', '', { title: '晨练', musicFileId: music.id, steps })
    for (const file of [picture, music]) media.update(file, away)
    const shown = await ask('GET', `/${id}`)
    await ask('PUT', `/${id}`, { ...shown, title: '晚练', musicFileId: shown.music?.id ?? null })
    for (const file of [picture, music]) media.update(file, { privacy: undefined, deletedAt: undefined })
    expect(await ask('GET', `/${id}`)).toMatchObject({
      title: '晚练',
      music: { id: music.id },
      steps: [{ mediaFileId: picture.id, mediaType: 'image' }],
    })
  },
)
