/** What a model can do for the user: 小汐's own tools, each as a typed wish uses it. */
import { jsonSchema, tool, type ToolSet } from 'ai'
import { z } from 'zod'
import type { Stage } from '../assistant/Stage.ts'
import { Refusal, sayFailure } from '../http/refusals.ts'
import { onlyLooks, perform, type Outcome, type Tool } from '../tools/Tool.ts'
import { TOOLS } from '../tools/tools.ts'
import { webTools } from '../tools/webTools.ts'
import { userClock, type UserClock } from '../userClock.ts'
import { cutAt, MOST_LETTERS } from './cutAt.ts'
import { picturesAsLinks, withoutMarks } from './marks.ts'

/** Local services turn each schema into a grammar, and refuse the whole request over one of these. */
const REFUSED = ['pattern', 'minLength', 'maxLength']

/** Small models send null for what they leave out. What is kept as a diary is shown with its pictures. */
const cleaned = (_: string, value: unknown) =>
  typeof value === 'string' ? picturesAsLinks(value) : (value ?? undefined)

function schemaOf({ input }: Tool) {
  const { $schema: _, ...schema } = z.toJSONSchema(input, {
    target: 'draft-7',
    io: 'input',
    override: ({ jsonSchema: made }) => REFUSED.forEach((bound) => delete made[bound as keyof typeof made]),
  })
  return jsonSchema<unknown>(schema as Parameters<typeof jsonSchema>[0], {
    validate(sent) {
      const { data, error } = input.safeParse(JSON.parse(JSON.stringify(sent), cleaned))
      return data ? { success: true, value: data } : { success: false, error: error! }
    },
  })
}

/** Within one answer a record is known by the beginning of its id: the whole takes a model seconds to repeat. */
const ID = /"(([\da-f]{8})-(?:[\da-f]{4}-){3}[\da-f]{12})"/g

const OF_NO_USE = new Set(['userId', 'clientId', 'createdAt', 'updatedAt', 'lastUpdate', 'order'])

const MOMENT = /^\d{4}-\d\d-\d\dT[\d:.]+Z$/

function told({ said, data }: Outcome, clock: UserClock): string {
  const factOf = (name: string, value: unknown): unknown => {
    if (OF_NO_USE.has(name)) return undefined
    // Of a moment a model would tell the hour of Greenwich.
    if (typeof value === 'string' && MOMENT.test(value)) return `${clock.day(value)} ${clock.time(value)}`
    // A record begins with its id: a model takes the first one that it sees, and a goal's steps have some too.
    return value instanceof Object && 'id' in value ? { id: value.id, ...(value as object) } : value
  }
  const facts = data && JSON.stringify(data, factOf)
  return cutAt(MOST_LETTERS, [withoutMarks(said).trim(), facts].filter(Boolean).join('\n'))
}

const stopOf = (signal: AbortSignal) =>
  new Promise<never>((_, reject) =>
    signal.addEventListener('abort', () => reject(signal.reason as Error), { once: true }),
  )

/** `wishId` is that of the message which is answered: asked again, the same calls find what they have made. */
export function toolsFor({ world, turn }: Stage, wishId: string): ToolSet {
  const clock = userClock(world, turn.userId)
  const done = new Set<string>()
  const ids = new Map<unknown, string>()
  const shorten = (text: string) =>
    text.replace(ID, (_, id: string, begin: string) => {
      ids.set(begin, id)
      return `"${begin}"`
    })
  const offer = (each: Tool) => {
    let calls = 0
    const carryOut = async (sent: unknown) => {
      const input: unknown = JSON.parse(JSON.stringify(sent), (_, value: unknown) => ids.get(value) ?? value)
      const call = `${each.name} ${JSON.stringify(input)}`
      // Small models repeat themselves: they hear of it, and the user doesn't.
      if (done.has(call)) throw new Error('一样的刚才做过，只算一次。真有两件，写出它们的分别再做')
      if (!onlyLooks(each.name)) done.add(call)
      const clientId = `${wishId}:${each.name}:${calls++}`
      try {
        return await perform(each, { ...turn, world, clientId, isToldOn: true }, input)
      } catch (failure) {
        done.delete(call)
        // It has guessed an id, and would tell the user that the record is gone.
        if (failure instanceof Refusal && failure.status === 404) throw new Error('没有这个 id，先用查找的工具拿到它')
        // The model hears of a fault of ours as of a refusal, and tells the user that it didn't work.
        throw new Refusal(500, sayFailure(failure, '小汐的工具出错', '服务器出了差错，没有做成'), 'TOOL_FAILED')
      }
    }
    return tool({
      description: each.about,
      inputSchema: schemaOf(each),
      // A search may last long, and nothing is lost with it.
      execute: (sent, { abortSignal }) =>
        onlyLooks(each.name) && abortSignal ? Promise.race([carryOut(sent), stopOf(abortSignal)]) : carryOut(sent),
      toModelOutput: ({ output }) => ({ type: 'text', value: shorten(told(output, clock)) }),
    })
  }
  const offered = world.web ? [...TOOLS, ...webTools(world.web)] : TOOLS
  return Object.fromEntries(offered.map((each) => [each.name, offer(each)]))
}
