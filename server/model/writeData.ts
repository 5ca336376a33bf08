/** Has a model answer with data, which its instructions describe and a schema checks. */
import type { z } from 'zod'
import { Refusal } from '../answers.ts'
import type { Model } from './connectModel.ts'
import type { Order } from './prompt.ts'

/** Models put it into a fence, with a word about it, and write null for what they leave out. */
export function readData<Schema extends z.ZodType>(schema: Schema, text: string): z.output<Schema> {
  try {
    const [json = ''] = /\{[^]*\}/.exec(text) ?? []
    return schema.parse(JSON.parse(json, (_, value: unknown) => value ?? undefined))
  } catch {
    throw new Refusal(502, '模型没有按要求的格式回答，请再试一次', 'MODEL_FAILED')
  }
}

export const writeData = async <Schema extends z.ZodType>(
  model: Model,
  schema: Schema,
  order: Order,
  stopped = new AbortController().signal,
): Promise<z.output<Schema>> => readData(schema, await model.write(order, stopped))
