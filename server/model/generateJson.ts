/**
 * Asks a model for JSON data. If the answer doesn't match the schema, the model gets the reason and one more attempt.
 */
import type { ZodType } from 'zod'
import { ApiError } from '../http/errors.ts'
import type { Model } from './connectModel.ts'
import type { WritingTask } from './writingTask.ts'

export async function generateJson<Data>(
  model: Model,
  task: WritingTask,
  schema: ZodType<Data>,
  stopped?: AbortSignal,
): Promise<Data> {
  const text = await model.write(task, stopped)
  try {
    // Models wrap the JSON in a code fence and add a remark, and write null for missing fields.
    const json = text.slice(text.indexOf('{'), text.lastIndexOf('}') + 1)
    return schema.parse(JSON.parse(json, (_, value: unknown) => value ?? undefined))
  } catch (failure) {
    const reason = failure instanceof ApiError ? failure.message : '不是完整的 JSON，或者缺了要写的'
    if (task.refused) throw new ApiError(502, `模型写了两次，都用不了：${reason}。换个说法再试试`, 'MODEL_FAILED')
    return generateJson(model, { ...task, refused: { text, reason } }, schema, stopped)
  }
}
