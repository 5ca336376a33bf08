import { createTestServer } from '../testServer.ts'

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  return async (path: string, body: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    const answer = await server.fetch(`/api${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
    return (await answer.json()) as { recommendations: { title: string; time?: string }[] }
  }
}

test('the plan of a day suggests no time that has already passed', async () => {
  const post = await start()
  await post('/goals', { title: '学会游泳', keyResults: [{ text: '换气' }] })
  const timesOn = async (date: string) =>
    (await post('/ai/today-plan/recommend', { date })).recommendations.map(({ time }) => time)
  expect(await timesOn('2024-05-01')).toEqual([undefined])
  expect(await timesOn('2124-05-01')).toEqual(['10:00'])
})

test.each(['/ai/today-plan/recommend', '/ai/recommend-todos'])(
  '%s recommends no todo for a key result whose text the user has deleted',
  async (path) => {
    const post = await start()
    await post('/goals', { title: '学会游泳', keyResults: [{ text: '' }, { text: '换气' }] })
    expect((await post(path, {})).recommendations.map(({ title }) => title)).toEqual(['换气'])
  },
)
