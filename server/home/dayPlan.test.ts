import { createTestServer } from '../testServer.ts'

test('the plan of a day suggests no time that has already passed', async () => {
  const server = createTestServer()
  const { token } = await server.signIn()
  const post = async (path: string, body: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const answer = await server.fetch(`/api${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
    return (await answer.json()) as { recommendations: { time?: string }[] }
  }
  await post('/goals', { title: '学会游泳', keyResults: [{ text: '换气' }] })
  const timesOn = async (date: string) =>
    (await post('/ai/today-plan/recommend', { date })).recommendations.map(({ time }) => time)
  expect(await timesOn('2024-05-01')).toEqual([undefined])
  expect(await timesOn('2124-05-01')).toEqual(['10:00'])
})
