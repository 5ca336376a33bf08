import { mediaOf } from '../media.ts'
import { createTestServer } from '../testServer.ts'

// Not every machine has the program that speaks.
vi.mock('../runEspeak.ts', () => ({ runEspeak: async () => Buffer.from('sound') }))

test('a course that is sent twice leaves no second sound of its steps', async () => {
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
