/** Offers 小汐's tools to a model. They do the same as for a request that is understood without a model. */
import { jsonSchema, tool, type ToolSet } from 'ai'
import { z } from 'zod'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { ApiError, errorMessageOf } from '../http/errors.ts'
import { executeTool, isReadOnly, type Tool, type ToolResult } from '../tools/Tool.ts'
import { TOOLS } from '../tools/tools.ts'
import { webTools } from '../tools/webTools.ts'
import { userClock, type UserClock } from '../userClock.ts'
import { picturesAsLinks, withoutPlaceholders } from './placeholders.ts'
import { MAX_CHARACTERS, truncate } from './truncate.ts'

/**
 * Keywords that are removed from the schemas: local model servers turn each schema into a grammar, and reject the whole
 * request because of one of these.
 */
const REJECTED_KEYWORDS = ['pattern', 'minLength', 'maxLength', 'propertyNames']

/**
 * Cleans the input of a tool. Small models send null for missing fields. Pictures become links: otherwise a saved diary
 * would load them from any website as soon as it is opened.
 */
const cleaned = (_: string, value: unknown) =>
  typeof value === 'string' ? picturesAsLinks(value) : (value ?? undefined)

function schemaOf({ input }: Tool) {
  const { $schema: _, ...schema } = z.toJSONSchema(input, {
    target: 'draft-7',
    io: 'input',
    override: ({ jsonSchema: made }) => REJECTED_KEYWORDS.forEach((bound) => delete made[bound as keyof typeof made]),
  })
  return jsonSchema<unknown>(schema as Parameters<typeof jsonSchema>[0], {
    validate(sent) {
      const { data, error } = input.safeParse(JSON.parse(JSON.stringify(sent), cleaned))
      return data ? { success: true, value: data } : { success: false, error: error! }
    },
  })
}

/**
 * The model only gets the first eight characters of an id, because it would need seconds to write a whole one. The
 * short ids are valid within one answer.
 */
const ID = /"(([\da-f]{8})-(?:[\da-f]{4}-){3}[\da-f]{12})"/g

const IGNORED_FIELDS = new Set(['userId', 'clientId', 'createdAt', 'updatedAt', 'lastUpdate', 'order'])

const MOMENT = /^\d{4}-\d\d-\d\dT[\d:.]+Z$/

function describeOutcome({ said, data }: ToolResult, clock: UserClock): string {
  const factOf = (name: string, value: unknown): unknown => {
    if (IGNORED_FIELDS.has(name)) return undefined
    // Times are converted to the user's time zone: a model would repeat them in UTC.
    if (typeof value === 'string' && MOMENT.test(value)) return `${clock.day(value)} ${clock.time(value)}`
    // The id comes first in a record: a model uses the first id that it sees, and the steps of a goal have ids, too.
    return value instanceof Object && 'id' in value ? { id: value.id, ...(value as object) } : value
  }
  const facts = data && JSON.stringify(data, factOf)
  return truncate(MAX_CHARACTERS, [withoutPlaceholders(said).trim(), facts].filter(Boolean).join('\n'))
}

const rejectOnAbort = (signal: AbortSignal) =>
  new Promise<never>((_, reject) =>
    signal.addEventListener('abort', () => reject(signal.reason as Error), { once: true }),
  )

/**
 * `messageId` is the id of the message that is answered. New records get a `clientId` derived from it, so the same
 * calls create nothing twice if the question is repeated.
 */
export function toolsFor(writer: ReplyWriter, messageId: string): ToolSet {
  const { world, turn } = writer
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
      // Small models repeat their calls. A search may be repeated, because its result can change, but a second card
      // would be the same. Only the model is told, not the user.
      if (done.has(call)) throw new Error('一样的刚才做过，只算一次。真有两件，写出它们的分别再做')
      if (!isReadOnly(each.name) || each.name.startsWith('show_')) done.add(call)
      const clientId = `${messageId}:${each.name}:${calls++}`
      try {
        const work = executeTool(each, { ...turn, world, clientId, isForModel: true }, input)
        return await (each.progress ? writer.showProgress(each.progress(each.input.parse(input)), work) : work)
      } catch (failure) {
        done.delete(call)
        // The model has invented an id. A plain `Error` is reported only to the model. An `ApiError` would also be
        // shown to the user, who would think that a record is gone.
        if (failure instanceof ApiError && failure.status === 404) throw new Error('没有这个 id，先用查找的工具拿到它')
        // After any other error, the user must learn that it didn't work, so it becomes an `ApiError`.
        throw new ApiError(500, errorMessageOf(failure, '小汐的工具出错', '服务器出了差错，没有做成'), 'TOOL_FAILED')
      }
    }
    return tool({
      description: each.description,
      inputSchema: schemaOf(each),
      // A tool that only reads is abandoned if the user stops the answer: a search may take long, and nothing is lost.
      execute: (sent, { abortSignal }) =>
        isReadOnly(each.name) && abortSignal
          ? Promise.race([carryOut(sent), rejectOnAbort(abortSignal)])
          : carryOut(sent),
      toModelOutput: ({ output }) => ({ type: 'text', value: shorten(describeOutcome(output, clock)) }),
    })
  }
  const offered = world.web ? [...TOOLS, ...webTools(world.web)] : TOOLS
  return Object.fromEntries(offered.map((each) => [each.name, offer(each)]))
}
