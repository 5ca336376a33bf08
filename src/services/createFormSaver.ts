import { generateUuid } from '@/core/storage/generateUuid'

interface Calls<Input, Made> {
  /** A repeated request with the same `clientId` must return the existing record. */
  create: (input: Input & { clientId: string }) => Promise<Made>
  update: (id: string, input: Input) => Promise<Made>
}

/**
 * Returns a function that saves a new record. If saving seems to fail and the user tries again, only one record is
 * created: the first request may have worked although its response was lost, so later calls update that record.
 */
export function createFormSaver<Input extends object, Made extends { id: string }>(
  { create, update }: Calls<Input, Made>,
  clientId = generateUuid(),
  /** True if the record may already exist, because it was sent with this `clientId` before the page was reloaded. */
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
