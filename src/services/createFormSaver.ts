import { signatureOf } from '@/core/text/signatureOf'
import { createOnce } from './createOnce'

interface Calls<Input, Made> {
  /** A repeated request with the same `clientId` must return the existing record. */
  create: (input: Input & { clientId: string }) => Promise<Made>
  update: (id: string, input: Input) => Promise<Made>
}

/**
 * Returns a function that saves a new record. If saving seems to fail and the user tries again, only one record is
 * created: the first request may have worked although its response was lost, so later calls update that record. This
 * also works if the app was closed during the request, and the user then saves the same input in a new form.
 */
export function createFormSaver<Input extends object, Made extends { id: string }>(
  { create, update }: Calls<Input, Made>,
  ownId?: string,
  /** True if the record may already exist, because it was sent with `ownId` before the page was reloaded. */
  mayExist = false,
): (input: Input) => Promise<Made> {
  let knownId = ownId
  let wasSent = mayExist
  return (input) => {
    const isAgain = wasSent
    wasSent = true
    const save = async (clientId: string, isRetry: boolean) => {
      knownId = clientId
      const made = await create({ ...input, clientId })
      return isAgain || isRetry ? update(made.id, input) : made
    }
    // Only a hash of the input is stored on the device, because the input may contain a token.
    return createOnce(signatureOf(JSON.stringify(input)), save, { ownId: knownId })
  }
}
