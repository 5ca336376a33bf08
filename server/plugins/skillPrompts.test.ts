import type { Fields } from '../storage/RecordStore.ts'
import { createTestServer } from '../testServer.ts'
import { chosenSkillsPrompt, skillsPrompt } from './skillPrompts.ts'

test('a model gets the steps of a chosen skill and only the purpose of others, and a task gets all skills that apply to it', async () => {
  const told: string[] = []
  const server = createTestServer({
    async answer(writer) {
      told.push([chosenSkillsPrompt(writer), skillsPrompt(writer.world, writer.turn.userId)].join('\n'))
      await writer.say('好')
    },
    async write({ instructions }) {
      told.push(instructions)
      return '<h1>跑步</h1>'
    },
  })
  const { token, user } = await server.signIn()
  const call = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await server.fetch(`/api${path}`, { method, headers, body: body && JSON.stringify(body) })
    return (await answer.json()) as Fields
  }
  const make = (name: string, enabled: boolean) =>
    call('POST', '/user-skills', { name, description: `说到${name}`, body: `先打开${name}本`, enabled })
  await make('周报', true)
  const { slug } = await make('账单', false)

  const query = { content: '写吧', skillSlugs: JSON.stringify([slug]) }
  const headers = { Authorization: `Bearer ${token}` }
  await (await server.fetch(`/api/ai/chat/stream?${new URLSearchParams(query).toString()}`, { headers })).text()
  expect(told[0]).toMatch(/先打开账单本.*- 周报：说到周报/s)
  expect(told[0]).not.toContain('先打开周报本')

  const work = () =>
    vi.waitFor(() => {
      server.tick()
      expect(server.records('remoteJobs', user.id).at(-1)).toMatchObject({ status: 'done' })
    })
  const { job } = await call('POST', '/remote-jobs', { title: '跑步', prompt: '做一份幻灯片' })
  await work()
  expect(told[1]).toMatch(/先打开周报本.*scroll-snap/s)
  expect(told[1]).not.toContain('账单')
  expect(server.records('media', user.id)).toMatchObject([{ filename: '跑步.html' }])

  const { id } = job as Fields
  await call('PATCH', `/remote-jobs/${String(id)}/skills`, { slugs: [slug] })
  await call('POST', `/remote-jobs/${String(id)}/messages`, { content: '再加一页' })
  await work()
  expect(told[2]).toContain('先打开账单本')
  expect(told[2]).not.toContain('周报')
})
