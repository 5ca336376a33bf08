import { generateUuid } from '@/core/storage/generateUuid'

interface Calls<Input, Made> {
  /** A repeated request with the same `clientId` must return the existing record. */
  create: (input: Input & { clientId: string }) => Promise<Made>
  update: (id: string, input: Input) => Promise<Made>
}

/**
 * Returns a function that saves a form as one record, however often the user has to press. The first request may have
 * worked although its response was lost. So later calls update that record with the latest input.
 */
export function createFormSaver<Input extends object, Made extends { id: string }>(
  { create, update }: Calls<Input, Made>,
  clientId = generateUuid(),
  /** Whether an earlier page may already have created the record with this `clientId`. */
  mayExist = false,
): (input: Input) => Promise<Made> {
  let wasSent = mayExist
  return async (input) => {
    const isAgain = wasSent
    wasSent = true
    const made = await create({ ...input, clientId })
    return isAgain ? update(made.id, input) : made
  }
}
