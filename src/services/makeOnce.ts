import { generateUuid } from '@/core/storage/generateUuid'

interface Calls<Input, Made> {
  /** Sent again with the same `clientId`, it gives back the record that stands already. */
  create: (input: Input & { clientId: string }) => Promise<Made>
  update: (id: string, input: Input) => Promise<Made>
}

/**
 * Makes one record of a form, however often the user has to press. The first try may have reached the server and only
 * its answer been lost: a word corrected after that belongs into the record that stands there.
 */
export function makeOnce<Input extends object, Made extends { id: string }>(
  { create, update }: Calls<Input, Made>,
  clientId = generateUuid(),
  /** It may have been sent before this page was loaded. */
  mayStand = false,
): (input: Input) => Promise<Made> {
  let wasSent = mayStand
  return async (input) => {
    const isAgain = wasSent
    wasSent = true
    const made = await create({ ...input, clientId })
    return isAgain ? update(made.id, input) : made
  }
}
