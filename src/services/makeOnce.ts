import { generateUuid } from '@/core/storage/generateUuid'

interface Calls<Input> {
  /** Sent again with the same `clientId`, it gives back the record that stands already. */
  create: (input: Input & { clientId: string }) => Promise<{ id: string }>
  update: (id: string, input: Input) => Promise<unknown>
}

/**
 * Makes one record of a form, however often the user has to press. The first try may have reached the server and only
 * its answer been lost: whoever then corrects a word means the record that stands there.
 */
export function makeOnce<Input extends object>({ create, update }: Calls<Input>): (input: Input) => Promise<void> {
  const clientId = generateUuid()
  let isFirst = true
  return async (input) => {
    const mayStand = !isFirst
    isFirst = false
    const { id } = await create({ ...input, clientId })
    if (mayStand) await update(id, input)
  }
}
